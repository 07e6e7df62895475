#pragma once

#include "match3/screen/host/ContentSources.h"
#include "match3/screen/windows/BriefingFlow.h"
#include "match3/screen/windows/WindowFactories.h"

namespace Puzzle::Match3 {

class LevelPlayer;

/// The windows before a level, for a host that shows them over its own screen instead of starting a session.
class LevelBriefing final {
public:
    /// The windows become children of `canvas`, and are destroyed with this object.
    LevelBriefing(const LevelPlayer& player, IBrixMetaGame& host, Engine::SceneObject& canvas);
    ~LevelBriefing();

    /// `onShown` is called with each window that opens: the start window, and those in which the player buys a booster
    /// or coins.
    void Show(BriefingFlow::Callback play, BriefingFlow::Callback quit,
              std::function<void(Engine::SceneObject& window)> onShown = {}) {
        windows.Shown = std::move(onShown);
        windows.Show(std::move(play), std::move(quit));
    }
    bool IsBuying() const { return windows.IsBuying(); }
    void HandleBackButton() const { windows.HandleBackButton(); }

private:
    const std::unique_ptr<const Game> game;
    ContentRepository assets;
    LanguageSource texts;
    const std::unique_ptr<IObjectIconFactory> icons;
    Match3UIWindowFactory factory;
    BriefingFlow windows;
};

} // namespace Puzzle::Match3
