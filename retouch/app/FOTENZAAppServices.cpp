#include "common/Messages.h"
#include "common/StatusProgress.h"
#include "retouch/app/FOTENZAApp.h"
#include "retouch/app/MainFrame.h"
#include "retouch/app/StatusBar.h"
#include "retouch/canvas/FOTENZAView.h"

#include <QProcess>

using namespace Qt::StringLiterals;
using namespace engine;

// What the program offers to elements that know it only by numbers.

namespace retouch {

namespace {

enum Failure { NoService = 100, NoView = 801 };

struct Call
{
    CFOTENZAApp &app;
    Engine &engine;
    CFOTENZAView *view; // in front
    const QVariantList &arguments;
    QVariant answer = {};

    int whole(int i) const { return arguments.value(i).toInt(); }
    QString text(int i) const { return arguments.value(i).toString(); }
    int tell(const Result<> &done) const { return done ? 0 : done.error().code; }
};

struct Service
{
    int id, arguments; // at least
    bool needsView;
    std::function<int(Call &)> run;
};

int setColor(Call &call, QColor EngineSettings::*which)
{
    EngineSettings &settings = call.engine.images.settings();
    call.answer = settings.*which;
    settings.*which = QColor(call.arguments[0].value<QColor>().rgb()); // always opaque
    call.engine.events.NotifyUpdate(Update::PaintColors);
    return 0;
}

LengthUnit unitOf(const Call &call, int i)
{
    const int unit = call.whole(i);
    return unit >= 0 && unit < lengthUnitCount ? LengthUnit(unit) : call.app.GetOptions().Unit(); // -1: the user's
}

int convertLength(Call &call)
{
    LengthValue value(call.arguments[2].toDouble());
    UnitToPixels(value, unitOf(call, 0), call.arguments[1].toDouble());
    call.answer = PixelsToUnit(value, unitOf(call, 3));
    return 0;
}

// The progress that elements show by numbers; levels lie within each other.
int beginWork(Call &call)
{
    call.app.ServiceWork().push_back(
        std::make_unique<StatusWork>(call.app.MainFrame().Progress(), call.text(1), std::max(1, call.whole(0))));
    return 0;
}

int setWork(Call &call)
{
    auto &work = call.app.ServiceWork();
    return work.empty() || work.back()->Set(call.whole(0), call.text(1)) ? 0 : int(ErrorCode::Cancelled);
}

int endWork(Call &call)
{
    if (auto &work = call.app.ServiceWork(); !work.empty())
        work.pop_back();
    return 0;
}

const std::vector<Service> &services()
{
    static const std::vector<Service> table = {
        // The program
        {1, 1, false, [](Call &c) { return setColor(c, &EngineSettings::paint); }},
        {2, 1, false, [](Call &c) { return setColor(c, &EngineSettings::background); }},
        {3, 1, false,
         [](Call &c) {
             c.app.Commands().execute(c.whole(0));
             return 0;
         }},
        {4, 0, false, [](Call &c) { return c.answer = c.engine.images.settings().paint, 0; }},
        {5, 0, false, [](Call &c) { return c.answer = c.engine.images.settings().background, 0; }},
        {7, 0, false,
         [](Call &c) {
             c.answer = c.app.MainFrame().close();
             return 0;
         }},
        {12, 4, false, convertLength},
        {13, 1, false, [](Call &c) { return c.answer = GetUnitName(unitOf(c, 0)), 0; }},
        {14, 0, false, [](Call &c) { return c.answer = offeredUnitCount, 0; }},
        {19, 0, false, [](Call &c) { return c.answer = c.engine.actions.IsBatchRunning() ? 2 : 0, 0; }},
        // Progress
        {815, 2, false, beginWork},
        {816, 1, false, setWork},
        {817, 0, false, endWork},
        // Images and their windows
        {818, 1, true, [](Call &c) { return c.answer = c.view->ImageToClientPointFp(c.arguments[0].toPointF()), 0; }},
        {819, 1, true, [](Call &c) { return c.answer = c.view->ClientToImagePointFp(c.arguments[0].toPointF()), 0; }},
        {821, 0, true,
         [](Call &c) {
             c.view->viewport()->update();
             return 0;
         }},
        {824, 0, true, [](Call &c) { return c.app.SaveImageAs(*c.view) ? 0 : int(ErrorCode::Cancelled); }},
        {829, 1, false,
         [](Call &c) { return c.app.OpenImageDocument(ImageId(c.whole(0))) ? 0 : int(ErrorCode::BadArgument); }},
        {832, 0, false,
         [](Call &c) {
             QVariantList images;
             for (const ImageId image : c.app.GetOpenImages())
                 images += quint32(image);
             c.answer = images;
             return 0;
         }},
        {833, 1, false, [](Call &c) { return c.answer = c.app.GetErrorText(c.whole(0)), 0; }},
        {850, 2, false,
         [](Call &c) {
             return c.engine.events.StartTool(c.text(0), std::max(1, c.whole(1))) ? 0 : int(ErrorCode::BadArgument);
         }},
        {856, 1, false,
         [](Call &c) {
             c.answer = int(AppMessageBox(&c.app.MainFrame(), c.text(0)));
             return 0;
         }},
        {858, 1, true,
         [](Call &c) {
             c.view->SetZoom(std::clamp<Zoom>(c.whole(0), 10000, 32 * FullSize));
             return 0;
         }},
        {861, 0, true,
         [](Call &c) {
             c.view->FitOnWindow();
             c.answer = c.view->GetZoom();
             return 0;
         }},
        {866, 1, false,
         [](Call &c) {
             ShowError(&c.app.MainFrame(), Error(c.whole(0)));
             return 0;
         }},
        {908, 0, false,
         [](Call &c) {
             const ToolElement *tool = c.engine.events.CurrentTool();
             c.answer = tool ? QVariantList{tool->plugin, tool->number} : QVariantList{QString(), 0};
             return 0;
         }},
        {926, 1, false,
         [](Call &c) {
             c.app.MainFrame().StatusPanes().ShowHint(c.text(0));
             return 0;
         }},
        {929, 1, true, [](Call &c) { return c.tell(c.engine.images.SetActivePage(c.view->GetImage(), c.whole(0))); }},
    };
    return table;
}

} // namespace

int CFOTENZAApp::DispatchPluginAPI(int id, const QVariantList &arguments, QVariant *answer)
{
    const auto service = std::find_if(services().begin(), services().end(),
                                      [id](const Service &service) { return service.id == id; });
    if (service == services().end())
        return NoService;
    if (arguments.size() < service->arguments)
        return int(ErrorCode::BadArgument);
    Call call{*this, m_engine, m_frame->GetActiveView(), arguments};
    if (service->needsView && !call.view)
        return NoView;
    const int code = service->run(call);
    if (answer)
        *answer = call.answer;
    return code;
}

// The album program takes the file into the cabinet in front. One that runs already gets it from this start.
// Albums hold files, so that changes are saved first.
Result<> CFOTENZAApp::AddToAlbum(ImageId image)
{
    CFOTENZAView *view = ViewOf(image);
    if (!m_asks || !view)
        return ErrorCode::NotInThisBuild;
    if (m_engine.undo.IsModified(image) && !SaveImage(*view))
        return ErrorCode::Cancelled;
    const QString path = m_engine.images.GetImageFilePath(image);
    const QString album = QCoreApplication::applicationDirPath() + u"/DRAVO_A"_s;
    return QProcess::startDetached(album, {path}) ? Result<>() : ErrorCode::NotInThisBuild;
}

} // namespace retouch
