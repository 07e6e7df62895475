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

/// Shows one cover at a time, above everything else: a template "Transitions/<name>", or the one that
/// PrefabTransitionSettings have under its name.
class Transitions final {
public:
    explicit Transitions(IUISoundManager& sounds) : sounds(sounds) {}
    Transitions(const Transitions&) = delete;
    ~Transitions();

    /// Returns true if there is a cover with this name.
    static bool Has(const std::string& name);
    /// Loads the covers that designers have marked, so that they appear without a delay.
    void PrewarmAsync();

    /// Shows a cover; ends when it has appeared. One that is shown already is replaced. `seconds`: time of the fade in;
    /// negative = the cover's own. `from` and `to` choose its picture, and are logged.
    Engine::Routine Show(std::string name, float seconds = -1, GameState from = GameState::None,
                         GameState to = GameState::None);
    /// Hides the cover, while its bar runs to the end. `onHalfAnimationFinished` is called in the middle, if the cover
    /// only fades.
    Engine::Routine Hide(std::function<void()> onHalfAnimationFinished = {});
    bool IsShown() const;
    /// Returns true while a cover can be seen, even if it is disappearing. Already returns false in the last two frames
    /// of a cover that doesn't fade: the home screen updates its buttons and shows the first window behind it.
    bool IsAnyVisible() const { return IsShown() || (leaving && !isEnding); }
    /// Returns the cover that is shown, or null.
    TransitionCover* Current() const;
    void ShowProgress(const LoadingTask& task, const std::string& caption) const;
    void ShowDownload(std::int64_t downloadedBytes, std::int64_t totalBytes, const std::string& caption) const;
    void SetQuote(const std::string& term) const;

private:
    IUISoundManager& sounds;
    Engine::Ref<TransitionCover> cover, leaving;
    bool isEnding = false; // `leaving` doesn't fade, and is in its last two frames
    std::vector<Engine::Loading<Engine::SceneObject>> preloaded;
};

} // namespace Dodi
