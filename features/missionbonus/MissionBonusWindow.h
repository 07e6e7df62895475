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

    void Show(int wins, int needed, int moves, bool isBonusActive);
    void ShowLocked(int level, int moves);

    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;

private:
    Engine::Ref<Engine::Text> infoText, movesText, progressText;
    Engine::Ref<PaddingProgressBar> progressBar;
    Engine::Ref<Engine::SceneObject> lock, rays;
    Engine::Ref<Engine::Button> playButton;
    Base::Connections clicks;
};

} // namespace Dodi
