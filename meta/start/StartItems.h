#pragma once

#include "engine/app/Application.h"
#include "engine/scene/Scenes.h"
#include "sdk/flow/AppFlowGraph.h"

namespace Dodi {

class MainManager;

/// For steps of the start that want a class of their own, say since designers set something in them. The others are
/// methods of GameStart.
class DodiFlowItem : public AppFlow::AppFlowGraphItem {
protected:
    void Bind(const AppFlow::Run& run) {
        const auto* const game = std::any_cast<MainManager*>(&run.contentObject);
        mainManager = game ? *game : nullptr;
    }
    MainManager* mainManager = nullptr; // none when the flow is about something else
};

class DodiSingleOutputItem : public DodiFlowItem {
public:
    void Start(const AppFlow::Run& run, AppFlow::Done done) final {
        Bind(run);
        Run(run.diagnostics, [done] { done("Out"); });
    }

protected:
    /// Calls back once, when it is done.
    virtual void Run(AppFlow::AppFlowGraphDiagnostics& diagnostics, std::function<void()> onCompleted) = 0;
};

/// Its ways out are the names of an enum.
template <class Output>
class DodiMultyOutputItem : public DodiFlowItem {
public:
    void Start(const AppFlow::Run& run, AppFlow::Done done) final {
        Bind(run);
        Run(run.diagnostics, [done](Output output) { done(Base::NameOf(output)); });
    }

protected:
    /// Calls back once for each way out.
    virtual void Run(AppFlow::AppFlowGraphDiagnostics& diagnostics, std::function<void(Output)> onCompleted) = 0;
};

namespace Core {

/// A manager that stands in a scene, and survives it.
class Manager : public Engine::Component {
protected:
    void Started() final {
        Engine::App().scenes.MakeSurvive(Object());
        OnStart();
    }
    virtual void OnStart() {}
};

} // namespace Core

} // namespace Dodi
