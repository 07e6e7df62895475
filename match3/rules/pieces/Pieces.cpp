#include "match3/rules/composition/Registration.h"

#include "match3/rules/composition/ElementWords.h"
#include "match3/rules/pieces/Balls.h"
#include "match3/rules/pieces/Cargo.h"
#include "match3/rules/pieces/ColorLightning.h"
#include "match3/rules/pieces/Combos.h"
#include "match3/rules/pieces/Firework.h"
#include "match3/rules/pieces/Helicopter.h"
#include "match3/rules/pieces/Seeker.h"
#include "match3/rules/pieces/SeekerInstance.h"
#include "serializer/DataClasses.h"

namespace Puzzle::Match3 {

void AddPieceClasses(OrderedSerializer::DataClasses& classes) {
    classes.Add<ColorlessRocketCellObjectData, ColorlessRocketCellObjectFeature, ColorlessRocketBulletCellObjectData,
                ColorlessRocketBulletCellObjectFeature, ColorlessBombCellObjectData, ColorlessBombCellObjectFeature,
                DoubleColorlessRocketCellObjectData, DoubleColorlessRocketCellObjectFeature, BombRocketCellObjectData,
                BombRocketCellObjectFeature, DoubleColorlessBombCellObjectData, DoubleColorlessBombCellObjectFeature>();
    classes.Add<ColorlessSeekerCellObjectData, ColorlessSeekerCellObjectFeature, ColorlessSeekerCargoBombCellObjectData,
                ColorlessSeekerCargoBombFeature, ColorlessSeekerCargoRocketCellObjectData,
                ColorlessSeekerCargoRocketFeature, ColorlessHelicopterInstanceCellObjectData,
                ColorlessHelicopterInstanceCellObjectFeature, ColorlessHelicopterWithCargoInstanceCellObjectData,
                ColorlessHelicopterWithCargoInstanceCellObjectFeature>();
    classes.Add<ColorLightningCellObjectData, ColorLightningCellObjectFeature,
                ColorLightningSpawnVoiceCooldownBoardComponentData,
                ColorLightningSpawnVoiceCooldownBoardComponentFeature>();
    classes.Add<ColorBallCellObjectData, ColorBallCellObjectFeature, DiscoBallCellObjectData,
                DiscoBallCellObjectFeature, FireworkCellObjectData, FireworkCellObjectFeature,
                FireworkProjectileCellObjectData, FireworkProjectileCellObjectFeature, FireworkPathSettings,
                FireworkCollectorBoardComponentData, FireworkCollectorBoardComponentFeature,
                ColorlessSeekerInstanceCellObjectData, ColorlessSeekerInstanceCellObjectFeature>();
}

void AddPieceWords(ElementWords& words) {
    words.Add("rocket", [](LevelWords& w) {
        return Record<ColorlessRocketCellObjectData>(w.OneOf<int>({{"across", 0}, {"upright", 1}}));
    });
    words.Add("bomb", [](LevelWords&) { return Record<ColorlessBombCellObjectData>(); });
    words.Add("seeker", [](LevelWords&) { return Record<ColorlessSeekerCellObjectData>(); });
    words.Add("lightning", [](LevelWords&) { return Record<ColorLightningCellObjectData>(); });
    words.Add("firework", [](LevelWords&) { return Record<FireworkCellObjectData>(); });
    words.Add("ball", [](LevelWords& w) { return Record<ColorBallCellObjectData>(w.Color()); },
              {Record<ColorBallCellObjectData>()});
    words.AddWithHealth<DiscoBallCellObjectData>("discoball", 2);
}

} // namespace Puzzle::Match3
