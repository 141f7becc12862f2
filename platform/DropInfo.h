#pragma once

#include <QString>

#include <algorithm>
#include <vector>

class QMimeData;

// Drop records: the text "<No>1<ファイル名>/home/anna/a.jpg<リンクフラグ>FALSE" describes what is dragged between
// the programs or chosen in a side bar. A bracket that belongs to a value has character 7 before it.

struct CDropItem
{
    QString tag, value;
};

class CDropInfo
{
public:
    CDropInfo() = default;
    explicit CDropInfo(const QString &text) { Parse(text); }
    virtual ~CDropInfo() = default;

    bool Parse(const QString &text); // false: no tag in it
    void AddItem(const QString &tag, const QString &value);
    void RemoveAll() { m_items.clear(); }
    const std::vector<CDropItem> &Items() const { return m_items; }

    // The first item of that tag, in any case; a null text when there is none.
    virtual QString GetValue(const QString &tag) const;
    QString GetFile() const { return GetValue(QStringLiteral("ファイル名")); } // in some records, an album
    int GetInt(const QString &tag) const;                                      // -1 when there is none
    int GetKind() const { return GetInt(QStringLiteral("区分")); }
    int GetKindLessFive() const { return std::max(GetKind(), -1) - 5; }
    bool IsLinked() const;
    bool IsFitToPaperResolution() const;
    double GetScale() const; // "1/50" gives 50; -1 when there is none
    bool HasScale() const;

    QString GetText() const; // the record again, ready to be parsed
    QString GetCommentText() const;

private:
    std::vector<CDropItem> m_items;
};

// For records whose values carry a digit and a comma in front: GetValue leaves them out.
class CDropInfoEx : public CDropInfo
{
public:
    using CDropInfo::CDropInfo;
    QString GetValue(const QString &tag) const override;
};

// The records that a drag or the clipboard carries, one after another.
bool HasDropText(const QMimeData &data);
QString DropTextOf(const QMimeData &data);
void SetDropText(QMimeData &data, const QString &records);
