#pragma once

#include "match3/rules/elements/Color.h"
#include "puzzle/game/Features.h"

#include <array>
#include <vector>

namespace Puzzle::Match3 {

class GlobalColorBoardComponentFeature;
class ILevelObjective;

class GlobalColorBoardComponentData : public BoardComponentData<GlobalColorBoardComponentData> {
public:
    static constexpr std::string_view Name = "ColorProvider", Guid = "227982CD-0B4E-48C1-A5D5-3923F6492A07";
};

/// Element that has the same colour as all others of its type.
class ISharedColorCellObject {
public:
    virtual Match3::Color Color() const = 0;

protected:
    ~ISharedColorCellObject() = default;
};

/// Gives all elements of a type the same colour, and the next one after each move. After a move with one of the
/// `DeferredTypes`, the colour only changes when the board is stable.
class IGlobalColorBoardComponent : public BoardComponent<GlobalColorBoardComponentData> {
public:
    /// Raised when all elements of a type must take another colour.
    mutable Base::Signal<const EntityTypeId& /*kind*/, Color> ColorChange;

    IGlobalColorBoardComponent(const Origin& origin, const GlobalColorBoardComponentFeature& feature)
        : BoardComponent(origin), feature(feature) {}

    /// Returns the colour that follows `current` in the list of the level's colours; the first one follows the last.
    /// Returns colourless if the list does not have `current`.
    Color GetNext(Color current) const;

    void AddState(StateDigest& digest) const override;

protected:
    void OnInit() override;

private:
    struct Cycle {
        EntityTypeId Kind;
        int Index = -1; // in `colors`; -1: no colour
    };

    void PrepareColors();
    void StartWithColorsOfBoard();
    void OnMovesUpdated(int newRemainingMoves);
    void OnStabilityChanged(bool isStable);
    bool IsDeferred(const ICellObject* object) const;
    void Shift(Cycle& cycle);

    const GlobalColorBoardComponentFeature& feature;
    std::array<Cycle, 2> cycles{{{{EntityType::CellObject, "ColorBall"}}, {{EntityType::CellObject, "ColorBigBox"}}}};
    std::vector<Color> colors;
    int remainingMoves = 0; // at the last update; 0 before the first one
    bool hasDeferredInteraction = false, waitForStable = false;
};

class GlobalColorBoardComponentFeature
    : public BoardComponentFeature<GlobalColorBoardComponentFeature, IGlobalColorBoardComponent> {
public:
    static constexpr std::string_view Guid = "0B5E953E-D275-4063-A5F4-D933849B320A";
    std::vector<EntityTypeId> DeferredTypes; // pieces whose effects last long

    bool WorkInEditor() const override { return true; }
};

class GlobalColorCellObjectComponentData : public CellObjectComponentData<GlobalColorCellObjectComponentData> {
public:
    static constexpr std::string_view Name = "GlobalColor";
    Match3::Color Color;
};

/// Gives its owner the colours of a list, one after the other.
class IGlobalColorCellObjectComponent : public CellObjectComponent<GlobalColorCellObjectComponentData> {
public:
    mutable Base::Signal<Match3::Color> ColorChanged;
    std::vector<Match3::Color> Colors;

    using CellObjectComponent::CellObjectComponent;

    Match3::Color Color() const { return Data().Color; }
    void SetColor(Match3::Color color);

    /// Changes to the next colour of the list, and returns it. With an empty list, the colour stays.
    Match3::Color ShiftColor();
};

class GlobalColorCellObjectComponentFeature
    : public CellObjectComponentFeature<GlobalColorCellObjectComponentFeature, IGlobalColorCellObjectComponent> {
public:
    static constexpr std::string_view Guid = "9D9A4567-3B81-485A-85AA-8039FBFEE466";
};

} // namespace Puzzle::Match3
