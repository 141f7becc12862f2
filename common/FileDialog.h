#pragma once

#include <QFileDialog>
#include <QImage>
#include <QStringList>

#include <functional>
#include <memory>

class QFileIconProvider;
class QLabel;

// What a file dialog is asked for. Only the title and the filters have to be given.
struct FileDialogRequest
{
    bool save = false;
    bool several = false; // when opening
    QString title = {};
    QString folder = {};     // one that is missing becomes the user's documents
    QString name = {};       // proposed
    QString filters = {};    // "ボード(*.dmt)|*.dmt|画像(*.bmp,*.jpg)|*.bmp;*.jpg||"
    int filter = 0;          // the one chosen first
    QStringList places = {}; // folders that are offered beside the user's own

    // Options at the right side, such as the resolution of a picture. The dialog owns the panel; the caller reads
    // it after the dialog has closed with OK and before the dialog goes.
    QWidget *sidePanel = nullptr;
    std::function<void(int filter)> filterChanged = {};
    // A picture of a file, made on another thread; a null image for files without one.
    std::function<QImage(const QString &path, QSize size)> preview = {};
    bool *showsPreview = nullptr; // what a switch below the picture says, which the caller remembers
    // Why a file cannot be taken, such as one that is open under the same name; "" when it can.
    std::function<QString(const QString &path)> refuse = {};
};

// The open and save dialog of all programs. When saving it adds a missing extension and always asks before an
// existing file is replaced.
class CFileDlg : public QFileDialog
{
    Q_OBJECT

public:
    CFileDlg(QWidget *owner, const FileDialogRequest &request);
    ~CFileDlg() override;

    QString GetPathName() const { return selectedFiles().value(0); }
    QStringList GetPathNames() const { return selectedFiles(); }
    int GetFilterIndex() const;

protected:
    void accept() override;

private:
    void addSidePanel();
    void showPreview(const QString &path);
    int filterOf(const QString &path) const; // -1 when no filter takes it
    void followName(const QString &name);
    void hideCompletions();

    FileDialogRequest m_request;
    QList<QStringList> m_patterns; // of each filter
    QLabel *m_preview = nullptr;
    quint64 m_previewNumber = 0;
};

inline std::unique_ptr<CFileDlg> CreateFileDlg(QWidget *owner, const FileDialogRequest &request)
{
    return std::make_unique<CFileDlg>(owner, request);
}
// The short form: the chosen file, "" when the user cancelled.
QString PromptFileName(QWidget *owner, const FileDialogRequest &request);

// Icons and names of the kinds of files, for lists of folders. Nothing is read for them.
QFileIconProvider &KindsOfFiles();

// One folder, "" when the user cancelled. The title is "フォルダの参照" when none is given; the prompt stands above the
// folders and says what the chosen one is for.
QString BrowseForFolder(QWidget *owner, const QString &start = {}, const QString &title = {},
                        const QString &prompt = {});
