#include "match3/rules/blockers/Boxes.h"
#include "match3/rules/blockers/Breakables.h"
#include "match3/rules/blockers/FireHydrant.h"
#include "match3/rules/blockers/GrassAndFlower.h"
#include "match3/rules/blockers/GrowingIce.h"
#include "match3/rules/blockers/IceAndChain.h"
#include "match3/rules/blockers/IronChain.h"
#include "match3/rules/blockers/OldDamageApplicators.h"
#include "match3/rules/blockers/Sculpture.h"
#include "match3/rules/blockers/Tiles.h"
#include "match3/rules/composition/ElementWords.h"
#include "match3/rules/composition/Registration.h"
#include "match3/rules/composition/RulesSettings.h"
#include "serializer/DataClasses.h"

namespace Puzzle::Match3 {

void AddBlockerClasses(OrderedSerializer::DataClasses& classes) {
    AddFeatures<BoxCellObjectFeature, ColorBoxCellObjectFeature>(classes);
    AddFeatures<EggCellObjectFeature, OysterCellObjectFeature, ScrollBottleCellObjectFeature, VaseCellObjectFeature,
                WatermelonCellObjectFeature, NutCellObjectFeature, Nut2CellObjectFeature, WoodLogCellObjectFeature,
                SculptureCellObjectFeature>(classes);
    AddFeatures<IceCellObjectFeature, ChainCellObjectFeature>(classes);
    AddFeatures<TileCellObjectFeature, PurpleTileCellObjectFeature, TileGlowBoardComponentFeature>(classes);
    AddFeatures<GrassCellObjectFeature, FlowerCellObjectFeature, GrassSynchronizationBoardComponentFeature>(classes);
    AddFeatures<GrowingIceCellObjectFeature, GrowingIceBoardComponentFeature>(classes);
    classes.Add<GrowableFeatureParameter>();
    AddFeatures<IronChainCellObjectFeature, IronChainBoardComponentFeature>(classes);
    AddFeatures<BoxWithGemCellObjectFeature>(classes);
    AddFeatures<FireHydrantCellObjectFeature>(classes);
    classes.Add<FireHydrantDamageApplicator, FireHydrantCellObjectModel>();
    classes.Add<IceDamageApplicator, ChainDamageApplicator, GrassDamageApplicator, BoxDamageApplicator,
                IceCreamDamageApplicator, SculptureDamageApplicator>();
}

static Records ColorBoxesOfAllColors() {
    Records boxes{Record<ColorBoxCellObjectData>(1, Color())}; // goals show the picture of the first record
    for (int color = 0; color < Color::Count; ++color)
        for (int health = 1; health <= 3; ++health)
            boxes.push_back(Record<ColorBoxCellObjectData>(health, Color(color)));
    return boxes;
}

void AddBlockerWords(ElementWords& words) {
    words.AddWithHealth<BoxCellObjectData>("box", 5);
    words.AddWithHealth<EggCellObjectData>("egg", 1);
    words.AddWithHealth<OysterCellObjectData>("oyster", 3);
    words.AddWithHealth<ScrollBottleCellObjectData>("bottle", 2);
    words.AddWithHealth<VaseCellObjectData>("vase", 2);
    words.AddWithHealth<WatermelonCellObjectData>("watermelon", 2);
    words.AddWithHealth<NutCellObjectData>("nut", 3);
    words.AddWithHealth<WoodLogCellObjectData>("log", 3);
    words.AddWithHealth<SculptureCellObjectData>("sculpture", 3);
    words.AddWithHealth<IceCellObjectData>("ice", 2);
    words.AddWithHealth<ChainCellObjectData>("chain", 2);
    words.AddWithHealth<TileCellObjectData>("tile", 2);
    words.AddWithHealth<PurpleTileCellObjectData>("purpletile", 1);
    words.AddWithHealth<GrassCellObjectData>("grass", 2);
    words.AddWithHealth<FlowerCellObjectData>("flower", 3);
    words.Add("growingice", [](LevelWords&) { return Record<GrowingIceCellObjectData>(); },
              {Record<GrowingIceCellObjectData>()});
    words.AddWithHealth<IronChainCellObjectData>("ironchain", 1);
    words.Add("gembox", [](LevelWords&) { return Record<BoxWithGemCellObjectData>(); },
              {Record<BoxWithGemCellObjectData>()});
    words.AddWithHealth<FireHydrantCellObjectData>("hydrant", 3);
    words.Add(
        "colorbox",
        [](LevelWords& w) {
            const Color color = w.Color();
            return Record<ColorBoxCellObjectData>(w.Number(1), color);
        },
        ColorBoxesOfAllColors());
}

} // namespace Puzzle::Match3
