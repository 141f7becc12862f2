#pragma once

#include "albumdb/Types.h"
#include "common/StatusProgress.h"

#include <optional>

namespace album {

// Shows a long call of the cabinet library in the status bar, from its first sign of life until this goes:
//     DB2_DBSave(work, path, {}, TaskProgress(bar, "保存中..."));
class TaskProgress
{
public:
    TaskProgress(StatusProgress &bar, QString text, bool cancelable = true)
        : m_bar(bar), m_text(std::move(text)), m_cancelable(cancelable)
    {}

    operator Progress()
    {
        return [this](int position, int total) {
            if (!m_work)
                m_work.emplace(m_bar, m_text, total, m_cancelable);
            return (*m_work)(position, total);
        };
    }

private:
    StatusProgress &m_bar;
    QString m_text;
    bool m_cancelable;
    std::optional<StatusWork> m_work;
};

} // namespace album
