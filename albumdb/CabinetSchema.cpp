#include "albumdb/Store.h"

// Keys hold the names as they are compared (CompareKey), so that no other program needs our functions to open a
// cabinet. The library writes them; nobody else adds rows.
const QByteArray store::cabinetSchema = R"sql(
PRAGMA application_id = 1296913201;
CREATE TABLE Man (
  DBversion   TEXT NOT NULL DEFAULT '' CHECK (length(DBversion)  <= 255),
  Appname     TEXT NOT NULL DEFAULT '' CHECK (length(Appname)    <= 255),
  AppVersion  TEXT NOT NULL DEFAULT '' CHECK (length(AppVersion) <= 255),
  Pattern     TEXT NOT NULL DEFAULT '' CHECK (length(Pattern)    <= 255),
  CatePattern TEXT NOT NULL DEFAULT '' CHECK (length(CatePattern)<= 255)
) STRICT;

CREATE TABLE VirtualFolder (
  vFolderID  INTEGER PRIMARY KEY AUTOINCREMENT,
  FolderName TEXT    NOT NULL CHECK (length(FolderName) BETWEEN 2 AND 255 AND substr(FolderName, -1) = '\'),
  SelectFlag INTEGER NOT NULL DEFAULT 0 CHECK (SelectFlag IN (0, 1)),
  FolderKey  TEXT    NOT NULL
) STRICT;
CREATE UNIQUE INDEX VirtualFolderFolderName ON VirtualFolder (FolderKey);

CREATE TABLE Item (
  itemID        INTEGER PRIMARY KEY AUTOINCREMENT,
  itemType      INTEGER NOT NULL CHECK (itemType IN (1, 2)),
  vFolderID     INTEGER NOT NULL REFERENCES VirtualFolder (vFolderID) ON DELETE CASCADE DEFERRABLE INITIALLY DEFERRED,
  ThumbOrder    INTEGER NOT NULL DEFAULT 0,
  Media         TEXT    NOT NULL DEFAULT '' CHECK (length(Media)     <= 255),
  Volume        TEXT    NOT NULL DEFAULT '' CHECK (length(Volume)    <= 255),
  drive         TEXT    NOT NULL DEFAULT '' CHECK (length(drive)     <= 255),
  Path          TEXT    NOT NULL DEFAULT '' CHECK (length(Path)      <= 4096),
  Filename      TEXT    NOT NULL DEFAULT '' CHECK (length(Filename)  <= 255),
  Extension     TEXT    NOT NULL DEFAULT '' CHECK (length(Extension) <= 255),
  Stamp         INTEGER,
  FileSize      INTEGER NOT NULL DEFAULT 0 CHECK (FileSize      BETWEEN 0 AND 4294967295),
  FileSizeUpper INTEGER NOT NULL DEFAULT 0 CHECK (FileSizeUpper BETWEEN 0 AND 4294967295),
  ImgSizeW      INTEGER NOT NULL DEFAULT 0,
  ImgSizeH      INTEGER NOT NULL DEFAULT 0,
  ResW          INTEGER NOT NULL DEFAULT 0,
  ResH          INTEGER NOT NULL DEFAULT 0,
  Bpp           INTEGER NOT NULL DEFAULT 0,
  Comment       TEXT    NOT NULL DEFAULT '',
  Spec          TEXT    NOT NULL DEFAULT '',
  SelectFlag    INTEGER NOT NULL DEFAULT 0 CHECK (SelectFlag   IN (0, 1)),
  CustomerFlag  INTEGER NOT NULL DEFAULT 0 CHECK (CustomerFlag IN (0, 1)),
  HistoryCount  INTEGER NOT NULL DEFAULT 0,
  FileKey       TEXT    NOT NULL DEFAULT ''
) STRICT;
CREATE INDEX ItemvFolderID  ON Item (vFolderID, ThumbOrder);
CREATE INDEX ItemThumbOrder ON Item (ThumbOrder) WHERE SelectFlag = 1;
CREATE INDEX ItemFileName   ON Item (FileKey);

CREATE TABLE InfoItem (
  infoID    INTEGER PRIMARY KEY AUTOINCREMENT,
  InfoName  TEXT    NOT NULL CHECK (length(InfoName) BETWEEN 1 AND 50),
  Attribute INTEGER NOT NULL DEFAULT 0 CHECK (Attribute IN (0, 1, 2)),
  infoOrder INTEGER NOT NULL DEFAULT 0,
  InfoKey   TEXT    NOT NULL
) STRICT;
CREATE UNIQUE INDEX InfoItemIndex ON InfoItem (InfoKey);

CREATE TABLE InfoContents (
  itemID   INTEGER NOT NULL REFERENCES Item     (itemID) ON DELETE CASCADE DEFERRABLE INITIALLY DEFERRED,
  infoID   INTEGER NOT NULL REFERENCES InfoItem (infoID) ON DELETE CASCADE DEFERRABLE INITIALLY DEFERRED,
  Contents TEXT    NOT NULL CHECK (length(Contents) BETWEEN 1 AND 255),
  PRIMARY KEY (itemID, infoID)
) STRICT, WITHOUT ROWID;
CREATE INDEX InfoContentsInfoID ON InfoContents (infoID, Contents);

CREATE TABLE Thumbnail (
  itemID         INTEGER PRIMARY KEY REFERENCES Item (itemID) ON DELETE CASCADE DEFERRABLE INITIALLY DEFERRED,
  ThumbExtension TEXT    NOT NULL DEFAULT '' CHECK (length(ThumbExtension) <= 255),
  ThumbBin       BLOB,
  ThumbSizeW     INTEGER NOT NULL DEFAULT 0,
  ThumbSizeH     INTEGER NOT NULL DEFAULT 0
) STRICT;

CREATE TABLE RelCateItem (
  CateID      INTEGER PRIMARY KEY AUTOINCREMENT,
  CateName    TEXT    NOT NULL CHECK (length(CateName) BETWEEN 1 AND 255),
  CateOrder   INTEGER NOT NULL DEFAULT 0,
  PatternFlag INTEGER NOT NULL DEFAULT 0 CHECK (PatternFlag IN (0, 1)),
  CateKey     TEXT    NOT NULL
) STRICT;
CREATE UNIQUE INDEX RelCateNameIndex ON RelCateItem (CateKey);

CREATE TABLE Relation (
  itemID    INTEGER NOT NULL REFERENCES Item        (itemID) ON DELETE CASCADE DEFERRABLE INITIALLY DEFERRED,
  RelItemID INTEGER NOT NULL REFERENCES Item        (itemID) ON DELETE CASCADE DEFERRABLE INITIALLY DEFERRED,
  RelOrder  INTEGER NOT NULL,
  CateID    INTEGER NOT NULL REFERENCES RelCateItem (CateID) ON DELETE CASCADE DEFERRABLE INITIALLY DEFERRED,
  PRIMARY KEY (itemID, RelItemID, CateID)
) STRICT, WITHOUT ROWID;
CREATE INDEX RelationRelItemID ON Relation (RelItemID);
)sql";
