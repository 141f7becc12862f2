/*
 * Fills the version window once, in the constructor: the program title with the application's
 * version, a read-only box with the notices of the libraries, and an OK button. No member is kept,
 * as nothing changes while the window is open.
 */
#include "album/dialogs/AboutBoxDlg.h"

#include "common/DialogParts.h"
#include "common/ProgramTitle.h"

#include <QCoreApplication>
#include <QPlainTextEdit>

using namespace Qt::StringLiterals;

namespace album {

namespace {

// The raw string goes into a plain text box, so its line breaks appear as they stand here. The
// libtiff terms want the notices and the permission text in all copies, so both must stay whole.
const QString notices = uR"(libjpeg:
This software is based in part on the work of the Independent JPEG Group.

libtiff:
Copyright (c) 1988-1997 Sam Leffler
Copyright (c) 1991-1997 Silicon Graphics, Inc.

Permission to use, copy, modify, distribute, and sell this software and its documentation for any purpose is hereby granted without fee, provided that (i) the above copyright notices and this permission notice appear in all copies of the software and related documentation, and (ii) the names of Sam Leffler and Silicon Graphics may not be used in any advertising or publicity relating to the software without the specific, prior written permission of Sam Leffler and Silicon Graphics.

THE SOFTWARE IS PROVIDED "AS-IS" AND WITHOUT WARRANTY OF ANY KIND, EXPRESS, IMPLIED OR OTHERWISE, INCLUDING WITHOUT LIMITATION, ANY WARRANTY OF MERCHANTABILITY OR FITNESS FOR A PARTICULAR PURPOSE.

IN NO EVENT SHALL SAM LEFFLER OR SILICON GRAPHICS BE LIABLE FOR ANY SPECIAL, INCIDENTAL, INDIRECT OR CONSEQUENTIAL DAMAGES OF ANY KIND, OR ANY DAMAGES WHATSOEVER RESULTING FROM LOSS OF USE, DATA OR PROFITS, WHETHER OR NOT ADVISED OF THE POSSIBILITY OF DAMAGE, AND ON ANY THEORY OF LIABILITY, ARISING OUT OF OR IN CONNECTION WITH THE USE OR PERFORMANCE OF THIS SOFTWARE.

libpng:
Copyright (c) 1995-2022 The PNG Reference Library Authors
Copyright (c) 2018-2022 Cosmin Truta
Copyright (c) 1998-2018 Glenn Randers-Pehrson)"_s;

} // namespace

CAboutBoxDlg::CAboutBoxDlg(QWidget *parent) : QDialog(parent)
{
    setWindowTitle(u"バージョン情報"_s);
    auto *libraries = new QPlainTextEdit(notices);
    libraries->setReadOnly(true);
    libraries->setMinimumSize(420, 150);
    QDialogButtonBox *buttons = MakeOk(this);
    // The version is read at this moment, so it has to be set on the application before the window
    // is built.
    MakeColumn(this,
               {MakeProgramTitle(u"program-album"_s, {u"バージョン %1"_s.arg(QCoreApplication::applicationVersion())}),
                {libraries, 1},
                buttons});
    // The text box could otherwise take the focus when the window opens.
    buttons->setFocus();
}

} // namespace album
