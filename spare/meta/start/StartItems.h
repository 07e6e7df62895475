#pragma once

#include "engine/app/Application.h"
#include "engine/scene/Scenes.h"
#include "sdk/flow/AppFlowGraph.h"

#include <optional>

namespace Dodi {

class MainManager;

/// Base classes for steps of the game's start that need their own class, for example because designers set fields in
/// them. Other steps are functions in "meta/start".
class DodiFlowItem : public AppFlow::AppFlowGraphItem {
protected:
    void Bind(const AppFlow::Run& newRun) {
        const auto* const game = std::any_cast<MainManager*>(&newRun.contentObject);
        mainManager = game ? *game : nullptr;
        run.emplace(newRun);
    }
    MainManager* mainManager = nullptr; // null if the flow is not for the game
    std::optional<AppFlow::Run> run;    // current run, for comments and progress
};

/// Step with one output.
class DodiSingleOutputItem : public DodiFlowItem {
public:
    void Start(const AppFlow::Run& newRun, AppFlow::Done done) final {
        Bind(newRun);
        Run(newRun.diagnostics, [done] { done(AppFlow::Out); });
    }

protected:
    /// Must call `onCompleted` once, when the step is done.
    virtual void Run(AppFlow::AppFlowGraphDiagnostics& diagnostics, std::function<void()> onCompleted) = 0;
};

/// Step with several outputs: the names of an enum.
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
    /// Must call `onCompleted` once for each output that the flow should follow.
    virtual void Run(AppFlow::AppFlowGraphDiagnostics& diagnostics, std::function<void(Output)> onCompleted) = 0;
};

namespace Core {

/// Component that survives the end of its scene.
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
