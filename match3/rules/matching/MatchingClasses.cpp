/*
 * Registers the stored classes of matches, move hints and reshuffles with the serializer, and has
 * no other logic.
 */
#include "match3/rules/composition/Registration.h"
#include "match3/rules/matching/BonusFactories.h"
#include "match3/rules/matching/Match.h"
#include "match3/rules/matching/MoveHint.h"
#include "match3/rules/matching/Reshuffle.h"
#include "match3/rules/matching/ShuffleIgnore.h"
#include "serializer/DataClasses.h"

namespace Puzzle::Match3 {

void AddMatchingClasses(OrderedSerializer::DataClasses& classes) {
    AddFeatures<MatchBoardComponentFeature>(classes);
    // A match shape holds its factory through a pointer to the abstract BonusFactory, so the
    // concrete factories have to be registered for a stored shape to be read.
    classes
        .Add<MatchPatternData, ColorLightningBonusFactory, ColorlessBombBonusFactory,
             VerticalColorlessRocketBonusFactory, HorizontalColorlessRocketBonusFactory, ColorlessSeekerBonusFactory>();
    AddFeatures<MoveHintBoardComponentFeature, ShuffleIgnoreBoardComponentFeature>(classes);
    classes.Add<ShuffleIgnoreCommand, ReshuffleBoardComponentData, PatternBasedReshuffleBoardComponentFeature,
                RecoloringReshuffleBoardComponentFeature>();
}

} // namespace Puzzle::Match3
