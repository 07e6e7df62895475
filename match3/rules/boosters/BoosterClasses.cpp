#include "match3/rules/boosters/BoosterClasses.h"

#include "match3/rules/boosters/BoosterHelp.h"
#include "match3/rules/boosters/Glove.h"
#include "match3/rules/boosters/Hammers.h"
#include "match3/rules/boosters/JesterCap.h"
#include "match3/rules/boosters/LineBoosters.h"
#include "match3/rules/boosters/MetaGameComponent.h"
#include "serializer/DataClasses.h"

namespace Puzzle::Match3 {

void AddBoosterClasses(OrderedSerializer::DataClasses& classes) {
    classes.Add<InGameBoostersBoardComponentData, InGameBoostersBoardComponentFeature, BoosterSelectedEvent,
                BoosterInfinitySelectedEvent, BoosterApplyEvent, SelectBoosterCommand, SelectBoosterCommandFeature,
                UIClickCommand, UIClickCommandFeature>();
    classes
        .Add<HammerBoosterBoardComponentData, HammerBoosterBoardComponentFeature, JackHammerBoosterBoardComponentData,
             JackHammerBoosterBoardComponentFeature, GloveBoosterBoardComponentData, GloveBoosterBoardComponentFeature,
             VerticalBoosterBoardComponentData, VerticalBoosterBoardComponentFeature,
             HorizontalBoosterBoardComponentData, HorizontalBoosterBoardComponentFeature, BoosterBulletCellObjectData,
             BoosterBulletCellObjectFeature, JesterCapBoosterBoardComponentData, JesterCapBoosterBoardComponentFeature,
             ActivateJesterCapBoosterCommand, JesterCapCommandFeature, BoosterHelpHighlightingBoardComponentData,
             BoosterHelpHighlightingBoardComponentFeature>();
    classes.Add<MetaGameBoardComponentData, MetaGameBoardComponentFeature, SetMetaGameDataCommand,
                UpdateInGameBoosterCountCommand, MetaGameCommandFeature>();
}

} // namespace Puzzle::Match3
