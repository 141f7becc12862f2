/*
 * Shows the options of the tool in hand and writes changes straight into the engine's tool
 * options. Each change of tool builds the content anew through ShowTool, and AddPage fills it with
 * a ParamPage for the plain options and pickers above it for brush and picture. The pickers and
 * the page write through one helper, so the engine's options are the state they share.
 */
#include "retouch/panels/ToolOptionPanel.h"

#include "common/Look.h"
#include "common/NumEdit.h"
#include "common/ParamPage.h"
#include "retouch/panels/BrushPickers.h"

#include <QComboBox>
#include <QLabel>
#include <QVBoxLayout>

using namespace Qt::StringLiterals;
using namespace engine;

namespace retouch {

CToolOptionPanel::CToolOptionPanel(Engine &engine) : m_engine(engine)
{
    setFrameShape(NoFrame);
    setWidgetResizable(true);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    viewport()->setAutoFillBackground(false);
    connect(&m_engine.events, &CQXEventManager::toolChanged, this, &CToolOptionPanel::ShowTool);
    // The signal tells of later changes only, so the tool already in hand is shown here. Nobody
    // can be connected to titleChanged yet, so the first title has to be asked for with Title().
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
        AddPage(*layout, *tool);
        layout->addStretch();
        for (QComboBox *list : content->findChildren<QComboBox *>()) { // as wide as the panel, not as its longest row
            list->setMinimumContentsLength(1);
            list->setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);
        }
    }
    // Deletes the former content along with its pickers and their connections. It also switches on
    // the background fill of the new one, so the next line must come after it.
    setWidget(content);
    content->setAutoFillBackground(false); // the ground of the panels shows through
}

void CToolOptionPanel::AddPage(QVBoxLayout &layout, const ToolElement &tool)
{
    ParamSet &options = m_engine.events.toolOptions();
    QList<ParamSpec> rows = tool.params;
    // These two get pickers of their own and leave the page. The page's values therefore lack
    // them, and writing those back cannot overwrite what a picker has set.
    const bool brushes = rows.removeIf([](const ParamSpec &spec) { return spec.key == u"brush"; }) > 0;
    const bool pictures = rows.removeIf([](const ParamSpec &spec) { return spec.key == u"picture"; }) > 0;
    for (ParamSpec &row : rows) // choices beside each other need more room
        row.isList = !row.choices.isEmpty();
    auto *page = new ParamPage(rows, options);
    for (CNumEdit *number : page->findChildren<CNumEdit *>()) { // narrower than in dialogs
        number->SetButtons(false);
        number->setFixedWidth(56);
    }
    // Replaces options that exist already; a name not found is passed over. The reference to the
    // options is kept by the connections below and must stay valid as long as the page.
    const auto set = [&options](const Param &changed) {
        for (Param &param : options.params)
            if (param.name == changed.name)
                param = changed;
    };
    connect(page, &ParamPage::changed, this, [page, set] {
        for (const Param &param : page->GetValues().params)
            set(param);
    });
    if (pictures) {
        // The picker's own path is written back at once, so the options agree with what it shows
        // even if that is not the path it was given.
        auto *picker = new PicturePicker(ParamValues(tool.params, options).text(u"picture"_s));
        set({u"picture"_s, ParamType::Text, picker->GetPath()});
        connect(picker, &PicturePicker::chosen, this, [set](const QString &path) {
            set({u"picture"_s, ParamType::Text, path});
        });
        layout.addWidget(picker);
        layout.addSpacing(8);
    }
    if (brushes) {
        // The kinds follow the tool numbers, which start one higher: tool 1 gives kind 0. Changing
        // the order of either breaks the match.
        auto *picker = new BrushPicker(BrushPicker::Kind(tool.number - 1),
                                       ParamValues(tool.params, options).text(u"brush"_s));
        connect(picker, &BrushPicker::chosen, this, [page, set](const QString &file, int size) {
            set({u"brush"_s, ParamType::Text, file});
            ParamSet values = page->GetValues();
            // A size of 0 leaves the size on the page as it is.
            for (Param &param : values.params)
                if (size && param.name == u"size")
                    param.value = size;
            page->SetValues(values);
        });
        layout.addWidget(picker);
        layout.addSpacing(8);
    }
    layout.addWidget(page);
}

} // namespace retouch
