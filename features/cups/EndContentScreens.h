#pragma once

#include "engine/scene/Ref.h"
#include "features/cups/CupScreens.h"

namespace Engine {
class SceneObject;
}

namespace Dodi {

class EndContentEventConfig;
class EndContentEventController;

/// The endless rounds have a place over the room, with a golden pig, and a gate that leads there. What opens it stands
/// where the next level would be.
class EndContentScreens final : public CupScreens {
public:
    EndContentScreens(MainManager& game, EndContentEventController& contest, EventButton& button,
                      const EndContentEventConfig& config);

    void ComeHome() override;
    void Ended() override;
    void RefreshWidget() override;
    void ButtonPressed() override;
    bool HasPointsToShow() const override;
    void PlayPoints(Engine::Completion<> done) override;
    std::vector<std::string> Windows() const override;

    /// Rounds take place over the room, unless the player wants to work there.
    void ShowPlace(bool isShown);
    void LeaveRoom() {
        if (isInRoom) ShowPlace(true);
    }

private:
    Engine::Routine Join(Engine::Completion<Shown> done) override;
    bool HasRules() const override { return false; }
    void EndButtonPressed();
    void ShowGate();

    EndContentEventController& contest;
    const EndContentEventConfig& config;
    bool isInRoom = false; // he has come to work there, and perhaps goes to a craft and comes back
    Engine::Ref<Engine::SceneObject> place;
    Base::Connections screenEvents, gateEvents;
    Base::Connection arriving;
};

} // namespace Dodi
