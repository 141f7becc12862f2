#pragma once

#include "albumdb/Types.h"
#include "common/StatusProgress.h"

namespace album {

// Shows a long call of the cabinet library in the status bar, from its first sign of life until this goes:
//     DB2_DBSave(work, path, {}, TaskProgress(bar, "保存中..."));
class TaskProgress
{
public:
    TaskProgress(StatusProgress &bar, QString text, bool cancelable = true)
        : m_bar(bar), m_text(std::move(text)), m_cancelable(cancelable)
    {}
    ~TaskProgress()
    {
        if (m_begun)
            m_bar.EndProgress();
    }
    TaskProgress(const TaskProgress &) = delete;
    TaskProgress &operator=(const TaskProgress &) = delete;

    operator DBProgress()
    {
        return [this](int position, int total) {
            if (!std::exchange(m_begun, true))
                m_bar.BeginProgress(0, total, m_text, m_cancelable);
            return m_bar.SetProgress(position) != ProgressAnswer::Cancelled;
        };
    }

private:
    StatusProgress &m_bar;
    QString m_text;
    bool m_cancelable, m_begun = false;
};

} // namespace album
