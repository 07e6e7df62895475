#pragma once

#include "engine/scene/Ref.h"
#include "ui/frames/BaseFrame.h"

namespace Engine {
class Button;
class Text;
} // namespace Engine

namespace Dodi {

class PaddingProgressBar;

/// Main window of the event: shows how many levels must still be won for the additional moves.
class MissionBonusMainWindow final : public BaseFrame {
public:
    Base::Signal<> PlayPressed;

    void Show(const std::string& name, int wins, int needed, int moves, bool isBonusActive);
    /// Introduces the event to the player.
    void ShowFirstEntry(const std::string& name, int needed, int moves);
    void ShowLocked(int level, int moves);

    std::function<void()> OnCloseRequestedByBackButton() override;
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    void SetInfo(const std::string& info) const;

    Engine::Ref<Engine::Text> infoText, movesText, progressText;
    Engine::Ref<PaddingProgressBar> progressBar;
    Engine::Ref<Engine::SceneObject> lock, rays;
    Engine::Ref<Engine::Button> playButton;
    Base::Connections clicks;
};

/// Tells the player that the bonus is lost and the next level has no additional moves.
class MissionBonusLostBonusWindow final : public BaseFrame {
public:
    Base::Signal<> ClosePressed;

    /// `moves` is the lost number of moves.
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
