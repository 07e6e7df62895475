/*
 * Lists for the serializer the records, features, commands and events of the boosters, and
 * provides the function for their words in level texts.
 */
#include "match3/rules/boosters/Boosters.h"

#include "match3/rules/boosters/BoosterHelp.h"
#include "match3/rules/boosters/Glove.h"
#include "match3/rules/boosters/Hammers.h"
#include "match3/rules/boosters/JesterCap.h"
#include "match3/rules/boosters/LineBoosters.h"
#include "match3/rules/composition/ElementWords.h"
#include "serializer/DataClasses.h"

namespace Puzzle::Match3 {

void AddBoosterClasses(OrderedSerializer::DataClasses& classes) {
    // These classes serve the selection of boosters in general and belong to no single tool.
    classes.Add<InGameBoostersBoardComponentData, InGameBoostersBoardComponentFeature, BoosterSelectedEvent,
                BoosterInfinitySelectedEvent, BoosterApplyEvent, SelectBoosterCommand, SelectBoosterCommandFeature,
                UIClickCommand, UIClickCommandFeature>();
    // A component needs both its data class and its feature here. The jester's cap is the only
    // tool in this list that also brings a command of its own.
    classes
        .Add<HammerBoosterBoardComponentData, HammerBoosterBoardComponentFeature, JackHammerBoosterBoardComponentData,
             JackHammerBoosterBoardComponentFeature, GloveBoosterBoardComponentData, GloveBoosterBoardComponentFeature,
             VerticalBoosterBoardComponentData, VerticalBoosterBoardComponentFeature,
             HorizontalBoosterBoardComponentData, HorizontalBoosterBoardComponentFeature, BoosterBulletCellObjectData,
             BoosterBulletCellObjectFeature, JesterCapBoosterBoardComponentData, JesterCapBoosterBoardComponentFeature,
             ActivateJesterCapBoosterCommand, JesterCapCommandFeature, BoosterHelpHighlightingBoardComponentData,
             BoosterHelpHighlightingBoardComponentFeature>();
}

// Adds nothing, so the caller's words stay as they are.
void AddBoosterWords(ElementWords&) {}

} // namespace Puzzle::Match3
