#pragma once

#include "minigames/pottery/MinigameController.h"

namespace QuonMinigames::Potter {

/// All that a run, its tutorial and a tournament have to know of one kind of step.
struct Step {
    StateType type = StateType::None;
    TableState& (*make)(Engine::SceneObject& place) = nullptr;
    /// On which layer it paints, or what else it puts on the piece.
    std::optional<PaintKind> paint = std::nullopt;
    std::optional<OrnamentKind> ornament = std::nullopt;

    /// The piece gets its shape there.
    bool isShaping = false;
    /// It is bare: whatever it carries comes on when it has its shape and is hard.
    bool isRaw = false;
    /// The player chooses the clay.
    bool offersClay = false;
    /// It leads on without the player: there is no way back to it.
    bool goesOnByItself = false;

    /// Whether an environment says what it needs; none: it needs nothing.
    bool (*hasSettings)(const MinigameEnvironment&) = nullptr;
    /// What the wheel is made of from this step on; none: as before.
    std::shared_ptr<Engine::Material> (*wheel)(const MinigameEnvironment&) = nullptr;

    /// A cover opens when it begins, for some only with clay, and closes when it ends.
    enum class Cover : std::uint8_t { None, ForClay, Always };
    Cover opens = Cover::None;
    bool closes = false;

    /// Shows who is taught what to do here, until he does it. One comes again when he rests.
    struct Hint {
        const char* id;
        MainPanelEvent::TypeOfEvent heededBy;
        bool isRepeated = false;
        /// What it waits for begins when the step can be played.
        bool waitsForStep = false;
    };
    std::optional<Hint> hint = std::nullopt;

    /// In a tournament it is seen in the row of stages, and the player may leave it for another one.
    bool isStage = true;
    /// There it has a clock.
    bool isTimed = false;
    /// There a piece that has what is chosen here keeps it, and nothing is chosen for the player.
    bool keepsChoice = false;
    /// What goes there when the player leads back from here: the last thing that he has put on, or all that he did.
    enum class Undone : std::uint8_t { Nothing, Last, All };
    Undone undone = Undone::Nothing;

    static const Step& Of(StateType type);
};

} // namespace QuonMinigames::Potter
