#include "match3/rules/composition/Registration.h"

#include "match3/rules/boosters/BoosterHelp.h"
#include "match3/rules/boosters/Glove.h"
#include "match3/rules/boosters/Hammers.h"
#include "match3/rules/boosters/JesterCap.h"
#include "match3/rules/boosters/LineBoosters.h"
#include "match3/rules/boosters/MetaGameComponent.h"
#include "serializer/DataClasses.h"

namespace Puzzle::Match3 {

void AddBoosterClasses(OrderedSerializer::DataClasses& classes) {
    AddCommands<SelectBoosterCommand, UIClickCommand>(classes);
    classes.Add<InGameBoostersBoardComponentData, InGameBoostersBoardComponentFeature, BoosterSelectedEvent,
                BoosterInfinitySelectedEvent, BoosterApplyEvent>();
    AddCommands<ActivateJesterCapBoosterCommand>(classes);
    classes
        .Add<HammerBoosterBoardComponentData, HammerBoosterBoardComponentFeature, JackHammerBoosterBoardComponentData,
             JackHammerBoosterBoardComponentFeature, GloveBoosterBoardComponentData, GloveBoosterBoardComponentFeature,
             VerticalBoosterBoardComponentData, VerticalBoosterBoardComponentFeature,
             HorizontalBoosterBoardComponentData, HorizontalBoosterBoardComponentFeature, BoosterBulletCellObjectData,
             BoosterBulletCellObjectFeature, JesterCapBoosterBoardComponentData, JesterCapBoosterBoardComponentFeature,
             BoosterHelpHighlightingBoardComponentData, BoosterHelpHighlightingBoardComponentFeature>();
    classes.Add<HammerBoosterCommand, JackHammerBoosterCommand, GloveBoosterCommand, EndVerticalBoosterCommand>();
    classes.Add<MetaGameBoardComponentData, MetaGameBoardComponentFeature, SetMetaGameDataCommand,
                UpdateInGameBoosterCountCommand, CommandFeature<IMetaGameCommand>>();
}

} // namespace Puzzle::Match3
