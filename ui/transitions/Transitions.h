#pragma once

#include "engine/content/AssetLoad.h"
#include "engine/scene/Ref.h"
#include "ui/states/GameState.h"

#include <string>
#include <vector>

namespace Dodi {

class IUISoundManager;
class LoadingTask;
class TransitionCover;

/// Shows one cover at a time, above everything else: a template "Transitions/<name>", or what PrefabTransitionSettings
/// have under its name.
class Transitions final {
public:
    explicit Transitions(IUISoundManager& sounds) : sounds(sounds) {}
    Transitions(const Transitions&) = delete;
    ~Transitions();

    /// Somebody has made a cover of this name.
    static bool Has(const std::string& name);
    /// Loads those that designers have marked, so that they come at once.
    void PrewarmAsync();

    /// Until all is covered. Another one that is shown already is replaced. The log says between which states.
    Engine::Routine Show(std::string name, float seconds = -1, GameState from = GameState::None,
                         GameState to = GameState::None);
    /// Meanwhile its bar runs to the end. Where the cover only fades, somebody may want to be told when half of it is
    /// over.
    Engine::Routine Hide(std::function<void()> onHalfAnimationFinished = {});
    bool IsShown() const;
    /// Or what is left of it while it goes.
    bool IsAnythingSeen() const { return IsShown() || leaving; }
    /// What covers the game now, or null.
    TransitionCover* Current() const;
    void ShowProgress(const LoadingTask& task, const std::string& caption) const;
    void ShowDownload(std::int64_t downloadedBytes, std::int64_t totalBytes, const std::string& caption) const;
    void SetQuote(const std::string& term) const;

private:
    IUISoundManager& sounds;
    Engine::Ref<TransitionCover> cover, leaving;
    std::vector<Engine::Loading<Engine::SceneObject>> warm;
};

} // namespace Dodi
