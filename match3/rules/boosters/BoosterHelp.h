#pragma once

#include "match3/rules/finish/BoosterTypes.h"
#include "puzzle/game/Features.h"
#include "puzzle/values/ValueRef.h"

namespace Puzzle::Match3 {

class IGameStateBoardComponent;
class ILevelObjectivesBoardComponent;

class BoosterHelpHighlightingBoardComponentData : public BoardComponentData<BoosterHelpHighlightingBoardComponentData> {
public:
    static constexpr std::string_view Name = "BoosterHelpHighlighting", Guid = "3BD431D6-1655-434A-A3CF-D3F87658367A";
};

/// Proposes a booster to the player who has only a few moves left.
class IBoosterHelpHighlightingBoardComponent : public BoardComponent<BoosterHelpHighlightingBoardComponentData> {
public:
    mutable Base::Signal<InGameBoosterType> OnEnableBoosterHelp;
    mutable Base::Signal<> OnDisableBoosterHelp;

    IBoosterHelpHighlightingBoardComponent(const Origin& origin,
                                           const class BoosterHelpHighlightingBoardComponentFeature& feature)
        : BoardComponent(origin), feature(feature) {}

protected:
    void OnInit() override;

private:
    void Propose();

    const BoosterHelpHighlightingBoardComponentFeature& feature;
    const IGameStateBoardComponent* gameState = nullptr;
    const ILevelObjectivesBoardComponent* objectives = nullptr;
};

class BoosterHelpHighlightingBoardComponentFeature
    : public BoardComponentFeature<BoosterHelpHighlightingBoardComponentFeature,
                                   IBoosterHelpHighlightingBoardComponent> {
public:
    static constexpr std::string_view Guid = "F3E3BA24-5C57-49C9-B2C6-76C73B6731FF";
    ValueRef<int> MovesToEnableHelp = 3;
};

} // namespace Puzzle::Match3
