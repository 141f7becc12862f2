#include "retouch/panels/ToolOptionPanel.h"

#include "common/Look.h"
#include "retouch/dialogs/ParamPage.h"

#include <QLabel>

using namespace engine;

namespace retouch {

CToolOptionPanel::CToolOptionPanel(Engine &engine) : m_engine(engine)
{
    setFrameShape(NoFrame);
    setWidgetResizable(true);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    viewport()->setAutoFillBackground(false);
    connect(&m_engine.events, &CQXEventManager::toolChanged, this, &CToolOptionPanel::ShowTool);
    ShowTool();
}

QString CToolOptionPanel::Title() const
{
    const ToolElement *tool = m_engine.events.CurrentTool();
    return tool ? tool->name.in() : InLanguage(u"ツールオプション", u"Tool Option");
}

void CToolOptionPanel::ShowTool()
{
    const ToolElement *tool = m_engine.events.CurrentTool();
    emit titleChanged(Title());
    auto *content = new QWidget;
    auto *layout = new QVBoxLayout(content);
    layout->setContentsMargins(12, 12, 12, 12);
    if (!tool || tool->params.isEmpty()) {
        auto *hint = new QLabel(InLanguage(u"このツールに設定はありません。", u"This tool has no options."));
        hint->setAlignment(Qt::AlignCenter);
        hint->setForegroundRole(QPalette::PlaceholderText);
        hint->setWordWrap(true);
        layout->addWidget(hint, 1);
    } else {
        auto *page = new ParamPage(tool->params, m_engine.events.toolOptions());
        connect(page, &ParamPage::changed, this,
                [this, page] { m_engine.events.toolOptions().params = page->GetValues().params; });
        layout->addWidget(page);
        layout->addStretch();
    }
    setWidget(content);
    content->setAutoFillBackground(false); // the ground of the panels shows through
}

} // namespace retouch
