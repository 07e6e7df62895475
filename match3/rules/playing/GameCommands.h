#pragma once

#include "puzzle/game/Features.h"

// Commands that are sent by the screen around the board and by developers' tools, not by the player's gestures.
namespace Puzzle::Match3 {

/// Starts the level, after the player has seen the goals.
class StartGameplayCommand : public Command<StartGameplayCommand> {
public:
    static constexpr std::string_view FeatureName = "StartGameplay", Guid = "79CFD876-2E7A-4563-8BC4-827B140C120A",
                                      FeatureGuid = "951ADB23-049C-4EBD-9C61-35C903EBF691";
    void Execute(Game& game) const;
};

/// Ends the level at once with a win or a loss.
class ChangeGameStateCommand : public Command<ChangeGameStateCommand> {
public:
    static constexpr std::string_view FeatureName = "ChangeGameState", Guid = "FD2EE1A9-F157-4ACD-96DE-294A978AB48F",
                                      FeatureGuid = "F03CEA82-4139-4524-BAC3-03B0AFDF9B44";
    bool IsWin = false;

    explicit ChangeGameStateCommand(bool isWin = false) : IsWin(isWin) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.Add(IsWin); }
    void Execute(Game& game) const;
};

/// Shuffles the pieces as soon as the board is stable.
class ReshuffleCommand : public Command<ReshuffleCommand> {
public:
    static constexpr std::string_view FeatureName = "Reshuffle", Guid = "66CA1D94-4F55-43D6-8602-D4333914A81A",
                                      FeatureGuid = "3FFE81AC-7BA3-4F99-894A-F46CBCC797AB";
    void Execute(Game& game) const;
};

/// Hits a cell like an explosion.
class HitCellCommand : public Command<HitCellCommand> {
public:
    static constexpr std::string_view FeatureName = "HitCell", Guid = "869C77C7-B20E-4DA1-901E-3B65E143014C",
                                      FeatureGuid = "A81CC51D-586D-4C95-93D0-6C98A4FC3948";
    CellPosition Cell;

    explicit HitCellCommand(CellPosition cell = {}) : Cell(cell) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Cell); }
    void Execute(Game& game) const;
};

/// Gives a piece another one of the colours that levels use.
class ChangeColorCommand : public Command<ChangeColorCommand> {
public:
    static constexpr std::string_view FeatureName = "ChangeColor", Guid = "CB1F7691-A139-43E2-9F4E-14BD13BF0CE7",
                                      FeatureGuid = "0A570DD2-AD3F-4893-996E-56B613750D56";
    enum class ChangeColorCommandType : std::uint8_t { Inc, Dec, Replace };

    CellPosition Cell;
    ChangeColorCommandType ActionType = ChangeColorCommandType::Inc; // next, previous, or `ColorToReplaceWith`
    std::int32_t ColorToReplaceWith = -1;

    explicit ChangeColorCommand(CellPosition cell = {}, ChangeColorCommandType actionType = {}, int color = -1)
        : Cell(cell), ActionType(actionType), ColorToReplaceWith(color) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        s.AddAny(Cell, ActionType, ColorToReplaceWith);
    }
    void Execute(Game& game) const;
};

/// Changes the number of moves that are left.
class UpdateLoseObjectiveCommand : public Command<UpdateLoseObjectiveCommand> {
public:
    static constexpr std::string_view FeatureName = "UpdateLoseObjectives",
                                      Guid = "F1669504-B308-45F5-94F7-D507E117030E",
                                      FeatureGuid = "B6CEBCF1-BEAC-4129-8B95-C7771C004BEF";
    enum class UpdateTypes : std::int32_t { Add, Remove, Set };
    enum class Reason : std::int32_t { Buy, Reward };

    std::int32_t Value = 0;
    UpdateTypes UpdateType = UpdateTypes::Add;
    Reason UpdateReason = Reason::Buy;

    UpdateLoseObjectiveCommand() = default;
    UpdateLoseObjectiveCommand(UpdateTypes type, int value, Reason reason)
        : Value(value), UpdateType(type), UpdateReason(reason) {}

    std::uint8_t Version() const override { return 2; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
    void Execute(Game& game) const;
};

} // namespace Puzzle::Match3
