/*
 * Lists the special pieces for two readers: the serializer, which gets their classes, and the
 * level texts, which get a word for a piece. A word is bound to a function that reads the options
 * after it, if the piece has some, and returns a record of the piece's data. Both functions fill
 * the object that they are given and keep no state of their own.
 */
#include "match3/rules/composition/ElementWords.h"
#include "match3/rules/composition/Registration.h"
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
    AddFeatures<ColorlessRocketCellObjectFeature, ColorlessRocketBulletCellObjectFeature,
                ColorlessBombCellObjectFeature, DoubleColorlessRocketCellObjectFeature, BombRocketCellObjectFeature,
                DoubleColorlessBombCellObjectFeature>(classes);
    AddFeatures<ColorlessSeekerCellObjectFeature, ColorlessHelicopterInstanceCellObjectFeature,
                ColorlessHelicopterWithCargoInstanceCellObjectFeature>(classes);
    // The cargoes go in as pairs of a data class and a feature, whereas the AddFeatures calls name
    // features alone.
    classes.Add<ColorlessSeekerCargoBombCellObjectData, ColorlessSeekerCargoBombFeature,
                ColorlessSeekerCargoRocketCellObjectData, ColorlessSeekerCargoRocketFeature>();
    AddFeatures<ColorLightningCellObjectFeature, ColorLightningSpawnVoiceCooldownBoardComponentFeature>(classes);
    AddFeatures<ColorBallCellObjectFeature, DiscoBallCellObjectFeature, FireworkCellObjectFeature,
                FireworkProjectileCellObjectFeature, FireworkCollectorBoardComponentFeature,
                ColorlessSeekerInstanceCellObjectFeature>(classes);
    classes.Add<FireworkPathSettings>();
}

void AddPieceWords(ElementWords& words) {
    // The numbers are the values of ColorlessRocketCellObjectDirection, to which the data's
    // constructor casts them without a check. So "upright" gives 1, which is Vertical, and that
    // rocket fires up and down. If the enum is renumbered, these have to change with it.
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
