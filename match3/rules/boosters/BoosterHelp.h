/*
 * Connects the rule that suggests boosters with the views that show the suggestion. The component
 * raises one signal with the suggested kind and another to withdraw it, and takes its limit of
 * moves from the feature.
 */
#pragma once

#include "match3/rules/boosters/BoosterTypes.h"
#include "puzzle/game/Features.h"
#include "puzzle/values/ValueRef.h"

namespace Puzzle::Match3 {

class IGameStateBoardComponent;
class ILevelObjectivesBoardComponent;

class BoosterHelpHighlightingBoardComponentData : public BoardComponentData<BoosterHelpHighlightingBoardComponentData> {
public:
    static constexpr std::string_view Name = "BoosterHelpHighlighting", Guid = "3bd431d6-1655-434a-a3cf-d3f87658367a";
};

/// Suggests a booster to the player when only a few moves are left.
class IBoosterHelpHighlightingBoardComponent : public BoardComponent<BoosterHelpHighlightingBoardComponentData> {
public:
    // May be raised again without OnDisableBoosterHelp in between, so listeners must accept a new
    // kind at any time.
    mutable Base::Signal<InGameBoosterType> OnEnableBoosterHelp;
    mutable Base::Signal<> OnDisableBoosterHelp;

    IBoosterHelpHighlightingBoardComponent(const Origin& origin,
                                           const class BoosterHelpHighlightingBoardComponentFeature& feature)
        : BoardComponent(origin), feature(feature) {}

protected:
    void OnInit() override;

private:
    void SuggestBooster();

    // Held by reference, so the feature must outlive the component.
    const BoosterHelpHighlightingBoardComponentFeature& feature;
    // This and the goals stay null until OnInit() has run.
    const IGameStateBoardComponent* gameState = nullptr;
    const ILevelObjectivesBoardComponent* objectives = nullptr;
};

class BoosterHelpHighlightingBoardComponentFeature
    : public BoardComponentFeature<BoosterHelpHighlightingBoardComponentFeature,
                                   IBoosterHelpHighlightingBoardComponent> {
public:
    static constexpr std::string_view Guid = "f3e3ba24-5c57-49c9-b2c6-76c73b6731ff";
    // The limit is inclusive: with 3, a suggestion is possible at three moves left but not at
    // four.
    ValueRef<int> MovesToEnableHelp = 3;
};

} // namespace Puzzle::Match3
