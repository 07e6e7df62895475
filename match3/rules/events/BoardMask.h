#pragma once

#include "match3/rules/playing/GameStartItem.h"
#include "puzzle/game/Features.h"

#include <vector>

namespace Puzzle::Match3 {

class MaskBoardComponentData : public BoardComponentData<MaskBoardComponentData> {
public:
    static constexpr std::string_view Name = "MaskBoard", Guid = "65861AFC-78EC-46E4-B5FD-60740D45D3C9";
};

/// Must be sent when the hidden places have changed.
class MaskBoardRepositionCommand : public Command<MaskBoardRepositionCommand> {
public:
    static constexpr std::string_view FeatureName = MaskBoardComponentData::Name,
                                      Guid = "F0879304-5614-4905-9039-0983F78BD2ED";
};

/// Finds the places in which pieces must be invisible: where new pieces appear before they fall into the spawner's
/// cell, and the voids through which pieces fall.
class IMaskBoardComponent : public BoardComponent<MaskBoardComponentData>, public IGameStartItem {
public:
    /// Raised with the hidden places when the level starts, and when they have changed.
    mutable Base::Signal<const std::vector<CellPosition>&> Make;

    using BoardComponent::BoardComponent;

    std::vector<CellPosition> HiddenPlaces() const;

    int Priority() const override { return 4; }
    void ProcessOnGameStart(std::function<void()> onProcessEnd) override;
    void Process(const ICommand& command);
};

class MaskBoardComponentFeature
    : public CommandedBoardComponentFeature<MaskBoardComponentFeature, IMaskBoardComponent> {
public:
    static constexpr std::string_view Guid = "7524E61D-8547-4CE9-BF08-BF944B512237";
};

class BoardShadeComponentData : public BoardComponentData<BoardShadeComponentData> {
public:
    static constexpr std::string_view Name = "BoardShade", Guid = "21A38793-113A-43CF-A1BA-D73E6E0059A5";
};

/// Has no behaviour; the view of the same name is bound to it.
class IBoardShadeComponent : public BoardComponent<BoardShadeComponentData> {
public:
    using BoardComponent::BoardComponent;
};

class BoardShadeComponentFeature : public BoardComponentFeature<BoardShadeComponentFeature, IBoardShadeComponent> {
public:
    static constexpr std::string_view Guid = "F12A73AC-E168-4130-8486-EF86ED396802";
};

} // namespace Puzzle::Match3
