/*
 * Checks that ClipboardQuestion() remembers its answer, using clipboard data that counts how often
 * its formats are asked for and takes 50 ms each time.
 */
#include "platform/DroppedFiles.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>
#include <QThread>

#include <gtest/gtest.h>

using namespace Qt::StringLiterals;

namespace {

// What another program copied: it answers late, or not at all.
class SlowProgram : public QMimeData
{
public:
    SlowProgram(int &asked, const QStringList &answer) : m_asked(asked), m_answer(answer) {}
    QStringList formats() const override
    {
        ++m_asked;
        QThread::msleep(50);
        return m_answer;
    }

private:
    int &m_asked;
    QStringList m_answer;
};

} // namespace

TEST(DroppedFiles, AProgramThatIsBusyIsAskedOnceWhatItCopied)
{
    QClipboard &clipboard = *QGuiApplication::clipboard();
    const auto holdsText = ClipboardQuestion([](const QMimeData &data) { return data.hasText(); });
    int asked = 0;
    const auto look = [&] {
        asked = 0;
        const bool first = holdsText();
        // Takes the count and sets it to zero, so that the calls in the loop are counted alone.
        const int once = std::exchange(asked, 0);
        EXPECT_GT(once, 0);
        for (int i = 0; i < 3; ++i)
            EXPECT_EQ(holdsText(), first);
        EXPECT_EQ(asked, 0);
        return first;
    };
    clipboard.setMimeData(new SlowProgram(asked, {u"text/plain"_s}));
    EXPECT_TRUE(look());
    clipboard.setMimeData(new SlowProgram(asked, {}));
    EXPECT_FALSE(look());
    // Asking took at least 50 ms, so the no stands for 200 ms or more; after this second the next
    // call asks again.
    QThread::msleep(1000);
    EXPECT_FALSE(holdsText());
    EXPECT_GT(asked, 0) << "it may answer by now";
    // The data counts in asked, so it has to leave the clipboard before asked goes out of scope.
    clipboard.clear();
    EXPECT_FALSE(holdsText());
}
