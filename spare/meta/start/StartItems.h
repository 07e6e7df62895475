#pragma once

#include "engine/app/Application.h"
#include "engine/scene/Scenes.h"
#include "sdk/flow/AppFlowGraph.h"

#include <optional>

namespace Dodi {

class MainManager;

/// For steps of the start that want a class of their own, say since designers set something in them. The others are
/// functions in "meta/start".
class DodiFlowItem : public AppFlow::AppFlowGraphItem {
protected:
    void Bind(const AppFlow::Run& newRun) {
        const auto* const game = std::any_cast<MainManager*>(&newRun.contentObject);
        mainManager = game ? *game : nullptr;
        run.emplace(newRun);
    }
    MainManager* mainManager = nullptr; // none when the flow is about something else
    std::optional<AppFlow::Run> run;    // for comments, and for how far this is
};

class DodiSingleOutputItem : public DodiFlowItem {
public:
    void Start(const AppFlow::Run& newRun, AppFlow::Done done) final {
        Bind(newRun);
        Run(newRun.diagnostics, [done] { done(AppFlow::Out); });
    }

protected:
    /// Calls back once, when it is done.
    virtual void Run(AppFlow::AppFlowGraphDiagnostics& diagnostics, std::function<void()> onCompleted) = 0;
};

/// Its ways out are the names of an enum.
template <class Output>
class DodiMultyOutputItem : public DodiFlowItem {
public:
    void Start(const AppFlow::Run& newRun, AppFlow::Done done) final {
        Bind(newRun);
        Run(newRun.diagnostics, [done](Output output) { done(Base::NameOf(output)); });
    }
    AppFlow::OutPoints OutPointTexts() const final {
        AppFlow::OutPoints names;
        for (auto& output : EnumNamesOf(Output()).Entries()) names.emplace_back(output.name);
        return names;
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
