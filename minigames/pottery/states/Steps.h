#pragma once

#include "minigames/pottery/MinigameController.h"

namespace QuonMinigames::Potter {

/// Everything that a run, its tutorial and a tournament need to know about one type of step.
struct Step {
    StateType type = StateType::None;
    TableState& (*make)(Engine::SceneObject& object) = nullptr;
    /// Layer that the step paints, or ornament that it adds.
    std::optional<PaintKind> paint = std::nullopt;
    std::optional<OrnamentKind> ornament = std::nullopt;

    /// The piece gets its shape in this step.
    bool isShaping = false;
    /// The piece is still raw: its paint and ornaments are hidden until the first step without this flag.
    bool isRaw = false;
    /// The player can choose the clay in this step.
    bool offersClay = false;
    /// The step ends by itself. The way back skips it.
    bool goesOnByItself = false;

    /// Returns whether the environment has the settings for this step; null = none are needed.
    bool (*hasSettings)(const MinigameEnvironment&) = nullptr;
    /// Returns whether an environment with these settings has anything that the player can choose in this step; null =
    /// nothing has to be chosen.
    bool (*hasChoice)(const MinigameEnvironment&) = nullptr;
    /// Returns the material of the wheel from this step on; null, as function or as result = unchanged.
    std::shared_ptr<Engine::Material> (*wheel)(const MinigameEnvironment&) = nullptr;

    /// Whether the screen is covered while the step begins. ForClay: only in pottery, not with wood or glass.
    enum class Cover : std::uint8_t { None, ForClay, Always };
    Cover coverBefore = Cover::None;
    /// The screen is covered when the step ends.
    bool isCoveredAfter = false;

    /// Tutorial hint of the step. Disappears at the event `heededBy`; with `isRepeated`, returns when the player
    /// hesitates.
    struct Hint {
        const char* id;
        MainPanelEvent::TypeOfEvent heededBy;
        bool isRepeated = false;
        /// The delay before the hint starts when the step can be played, not with the end of the previous hint.
        bool waitsForStep = false;
    };
    std::optional<Hint> hint = std::nullopt;

    /// In a tournament, the step is one of the stages between which the player can switch.
    bool isStage = true;
    /// In a tournament, the time for this step is limited.
    bool isTimed = false;
    /// In a tournament, the piece keeps the glaze or the lampshade that it has when the player enters the step without
    /// an earlier selection.
    bool keepsChoice = false;
    /// What is undone when the player of a tournament goes back from this step: the last ornament, or all work of the
    /// step.
    enum class Undone : std::uint8_t { Nothing, Last, All };
    Undone undone = Undone::Nothing;

    /// Returns an entry without `make` if there is no such step.
    static const Step& Of(StateType type);
};

} // namespace QuonMinigames::Potter
