#pragma once

#include "puzzle/game/Features.h"

namespace Puzzle::Match3 {

class LayoutBoardComponentData : public BoardComponentData<LayoutBoardComponentData> {
public:
    static constexpr std::string_view Name = "Layout", Guid = "408D2F65-1B68-40BD-B2A5-550F64E80933";

protected:
    bool EqualsByContent(const IEntityData&) const override { return false; }
};

/// Has no behaviour. It exists so that views which lay out the board can be bound to it.
class ILayoutBoardComponent : public BoardComponent<LayoutBoardComponentData> {
public:
    using BoardComponent::BoardComponent;
};

class LayoutBoardComponentFeature : public BoardComponentFeature<LayoutBoardComponentFeature, ILayoutBoardComponent> {
public:
    static constexpr std::string_view Guid = "F590CA4C-C7A2-490A-A285-13DE16D40296";
};

} // namespace Puzzle::Match3
