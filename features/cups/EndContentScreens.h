#pragma once

#include "engine/scene/Ref.h"
#include "features/cups/CupScreens.h"
#include "ui/frames/InputManager.h"

#include <optional>

namespace Engine {
class SceneObject;
}

namespace Dodi {

class EndContentEventConfig;
class EndContentEventController;

/// Screens of the endless rounds. Adds to the windows of a cup: a scene with a golden pig, which covers the room during
/// the rounds, and a gate through which the player enters it. The button for the rounds replaces that of the next
/// level.
class EndContentScreens final : public CupScreens {
public:
    EndContentScreens(MainManager& game, EndContentEventController& contest, EventButton& button,
                      const EndContentEventConfig& config);

    void OnEnterHome() override;
    void Ended() override;
    void RefreshWidget() override;
    void ButtonPressed() override;
    bool HasPointsToShow() const override;
    void PlayPoints(Engine::Completion<> done) override;
    std::vector<std::string> Windows() const override;

    /// Shows or hides the scene with the golden pig. It is hidden while the player works in the room.
    void ShowPigScene(bool isShown);
    /// Shows the scene again if the player has left it to work in the room.
    void ReturnToPigScene() {
        if (isInRoom) ShowPigScene(true);
    }

private:
    Engine::Routine Join(Engine::Completion<Shown> done) override;
    bool HasRules() const override { return false; }
    void RoundsButtonPressed();
    void ShowGate();

    EndContentEventController& contest;
    const EndContentEventConfig& config;
    bool isInRoom = false;              // the player works in the room; also during crafts
    std::optional<InputLock> swipeLock; // while `isInRoom`
    Engine::Ref<Engine::SceneObject> pigScene;
    Base::Connections screenEvents, gateEvents;
    Base::Connection stateChanges, levelChanges;
};

} // namespace Dodi
