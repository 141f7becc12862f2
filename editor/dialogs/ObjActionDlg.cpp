/*
 * Edits the sound of an object: a path, typed, picked from the recent ones or browsed for, and
 * whether it is played. The enable lambda keeps the controls in step with the check box and the
 * text, and accept tests the path before the dialog may close.
 */
#include "editor/dialogs/ObjActionDlg.h"

#include "common/DialogParts.h"
#include "common/Messages.h"
#include "common/RecentStrings.h"

#include <QFileInfo>
#include <QGroupBox>

using namespace Qt::StringLiterals;

namespace {
const QString recentSounds = u"RecentSoundFiles"_s;
}

CObjActionDlg::CObjActionDlg(const CObjAction &action, QWidget *parent)
    : QDialog(parent), m_before(action.soundFile), m_play(new QCheckBox(u"サウンドの再生(&P)"_s)),
      m_file(MakeRecentCombo(recentSounds, action.soundFile))
{
    setWindowTitle(u"サウンドの設定"_s);
    // An object without a sound must not seem to have one of the recent files.
    if (action.soundFile.isEmpty())
        m_file->clearEditText();
    m_play->setChecked(action.enabled);
    QPushButton *browse = MakeButton(u"参照(&B)..."_s);

    auto *group = new QGroupBox(u"サウンド"_s);
    auto *grid = new QGridLayout(group);
    grid->addWidget(m_file, 0, 0);
    grid->addWidget(browse, 0, 1);
    grid->addWidget(m_play, 1, 0, 1, 2);
    QDialogButtonBox *buttons = MakeOkCancel(this);
    MakeColumn(this, {group, buttons});

    const auto enable = [this, browse, ok = buttons->button(QDialogButtonBox::Ok)] {
        m_file->setEnabled(m_play->isChecked());
        browse->setEnabled(m_play->isChecked());
        ok->setEnabled(!m_file->currentText().isEmpty());
    };
    connect(m_play, &QCheckBox::toggled, this, enable);
    connect(m_file, &QComboBox::editTextChanged, this, enable);
    connect(browse, &QPushButton::clicked, this,
            [this] { BrowseForFile(m_file, u"サウンドファイル (*.wav;*.mp3)|*.wav;*.mp3||"_s); });
    // The starting values were set before the signals were connected, so the first update is made
    // by hand.
    enable();
}

void CObjActionDlg::accept()
{
    const QString path = GetAction().soundFile;
    // A path left as it was passes even if the file is missing here; only a new one must exist.
    if (path != m_before && !QFileInfo(path).isFile()) {
        AppMessageBox(this, u"指定されたサウンドファイルが存在しません！"_s, QMessageBox::Warning);
        return;
    }
    CRecentStrings(recentSounds).AddRecentString(path);
    QDialog::accept();
}
