/*
 * Registers with the serializer what the boosters and the player's stock of them need to be
 * stored: features, commands and events.
 */
#include "match3/rules/boosters/BoosterHelp.h"
#include "match3/rules/boosters/Glove.h"
#include "match3/rules/boosters/Hammers.h"
#include "match3/rules/boosters/JesterCap.h"
#include "match3/rules/boosters/LineBoosters.h"
#include "match3/rules/boosters/MetaGameComponent.h"
#include "match3/rules/composition/Registration.h"
#include "serializer/DataClasses.h"

namespace Puzzle::Match3 {

void AddBoosterClasses(OrderedSerializer::DataClasses& classes) {
    AddCommands<SelectBoosterCommand, UIClickCommand>(classes);
    AddFeatures<InGameBoostersBoardComponentFeature>(classes);
    classes.Add<BoosterSelectedEvent, BoosterInfinitySelectedEvent, BoosterApplyEvent>();
    AddCommands<ActivateJesterCapBoosterCommand>(classes);
    AddFeatures<HammerBoosterBoardComponentFeature, JackHammerBoosterBoardComponentFeature,
                GloveBoosterBoardComponentFeature, VerticalBoosterBoardComponentFeature,
                HorizontalBoosterBoardComponentFeature, BoosterBulletCellObjectFeature,
                JesterCapBoosterBoardComponentFeature, BoosterHelpHighlightingBoardComponentFeature>(classes);
    // No rule executes the hammer, jackhammer and glove commands. They are listed so that
    // recordings which contain them can still be read.
    classes.Add<HammerBoosterCommand, JackHammerBoosterCommand, GloveBoosterCommand, EndVerticalBoosterCommand>();
    AddFeatures<MetaGameBoardComponentFeature>(classes);
    // The feature is registered once, for the interface IMetaGameCommand, and not separately for
    // each of the two commands before it.
    classes.Add<SetMetaGameDataCommand, UpdateInGameBoosterCountCommand, CommandFeature<IMetaGameCommand>>();
}

} // namespace Puzzle::Match3
