#pragma once

#include "engine/scene/Ref.h"
#include "ui/frames/BaseFrame.h"

namespace Engine {
class Button;
class Text;
} // namespace Engine

namespace Dodi {

class PaddingProgressBar;

/// How many levels are still to be won for more moves.
class MissionBonusMainWindow final : public BaseFrame {
public:
    std::function<void()> OnPlay;

    void Show(const std::string& name, int wins, int needed, int moves, bool isBonusActive);
    /// The player has never seen it: what it is, and how he gets it.
    void ShowFirstEntry(const std::string& name, int needed, int moves);
    void ShowLocked(int level, int moves);

    std::function<void()> OnCloseRequestedByBackButton() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    void Tell(const std::string& info) const;

    Engine::Ref<Engine::Text> infoText, movesText, progressText;
    Engine::Ref<PaddingProgressBar> progressBar;
    Engine::Ref<Engine::SceneObject> lock, rays;
    Engine::Ref<Engine::Button> playButton;
    Base::Connections clicks;
};

/// Tells that the next level has no more moves than others.
class MissionBonusLostBonusWindow final : public BaseFrame {
public:
    Base::Signal<> ClosePressed;

    /// The moves that it would have had.
    void Construct(int moves) const;
    std::function<void()> OnCloseRequestedByBackButton() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    Engine::Ref<Engine::Text> m3TurnsReward;
    Base::Connection click;
};

} // namespace Dodi
