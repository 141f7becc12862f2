#pragma once

#include "imaging/engine/ActionManager.h"
#include "imaging/engine/EventManager.h"
#include "imaging/engine/ParamManager.h"
#include "imaging/engine/PluginManager.h"
#include "imaging/engine/UndoTranManager.h"
#include "imaging/engine/WinApp.h"

namespace engine {

// The whole engine: one of each manager, all without windows. The application makes one and gives it itself.
//     Engine engine;
//     engine.setApplication(&app);
//     auto image = engine.images.LoadImageA(path);
struct Engine
{
private:
    CqxWinApp m_nobody;

public:
    Engine();
    ~Engine();
    Q_DISABLE_COPY(Engine)

    CQXImageManager images;
    CQXUndoTranManager undo{images};
    CQXParamManager params{images};
    CQXPluginManager plugins{*this};
    CQXEventManager events{*this};
    CQXActionManager actions{*this};

    CqxWinApp &app() { return *m_app; }
    void setApplication(CqxWinApp *app) { m_app = app ? app : &m_nobody; } // null: nobody listens

private:
    CqxWinApp *m_app = &m_nobody;
};

} // namespace engine
