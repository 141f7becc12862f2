#pragma once

#include "editor/document/ProfileInfo.h"
#include "platform/Result.h"
#include "platform/UnitMap.h"

// The folders that file dialogs start in, and two programs. Each can be closed to changes by the dialogs.
enum class FolderOf {
    Open,
    Save,
    Template,
    TemplateSave,
    Image,
    Building,
    Drawing,
    Text,
    Products,
    Video,
    Sound,
    DesignOpen,
    DesignSave,
    SlideOpen,
    SlideSave,
    Disc,
    Album,
    Retouch,      // a program
    AlbumProgram, // a program
    Favourites,
    Csv,
    Carvena,
    Count
};

struct FolderSetting
{
    QString path;
    bool mayChange = true;
    QString last; // that a file dialog was in
    bool operator==(const FolderSetting &) const = default;
};

struct CFilterInfo
{
    std::array<quint8, 3> numbers{};
    QString path;
    bool operator==(const CFilterInfo &) const = default;
};

struct CEBServerInfo
{
    QString name, informationUrl, imageUrl;
    bool operator==(const CEBServerInfo &) const = default;
};

// How fine pictures are that leave a board, or that lie in a PDF.
struct ExportFineness
{
    int dpi = 150, quality = 93;
    bool operator==(const ExportFineness &) const = default;
};

// What the editor remembers apart from the options of boards: the environment file as a value.
struct CEnviron
{
    QString windowPlace, palettePlace;
    bool toolBar = true, statusBar = true, propertyBar = true, printableArea = false;
    EnumArray<FolderOf, FolderSetting> folders;
    CEBServerInfo server; // the one in use
    bool chooseServer = true;
    QString saveAsPicture; // the folder
    int exportFilter = 0;  // the kind of file
    ExportFineness pictures, pdfs;
    CUnitMap unitMap;
    QList<CFilterInfo> filters;
    QStringList favourites;                              // template files
    QStringList planFolders;                             // whose boards were listed, the newest last
    std::array<QString, 3> ownFirm;                      // name, branch and salesperson in the plan filled in last
    QString cabinet;                                     // that the album bar shows
    QString favouriteAlbum = QStringLiteral("照明器具"); // that the favourites bar shows
    QList<CEBServerInfo> servers;

    CEnviron();
    void Load(const CProfile &image);
    void Store(CProfile &image) const;
    bool operator==(const CEnviron &) const = default;

private:
    template <class X>
    void Transfer(X &x); // to or from the image
};

// The two settings files of the editor in the user's folder. Missing ones give the defaults.
struct ProgramSettings
{
    CEnviron environment;
    CProfileInfo options;

    static QString EnvironmentFile();
    static QString OptionsFile();

    void LoadEnvironmentSettings(const QString &path = EnvironmentFile());
    void LoadProfileSettings(const QString &path = OptionsFile());
    Result<> SaveEnvironmentSettings(const QString &path = EnvironmentFile()) const;
    Result<> SaveProfileSettings(const QString &path = OptionsFile()) const;

private:
    mutable QStringList m_ownFavourites; // that this run has had: others in the file came from another program
};
