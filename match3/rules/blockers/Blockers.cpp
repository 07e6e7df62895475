#include "match3/rules/composition/Registration.h"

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
#include "match3/rules/composition/RulesSettings.h"
#include "serializer/DataClasses.h"

namespace Puzzle::Match3 {

void AddBlockerClasses(OrderedSerializer::DataClasses& classes) {
    classes.Add<BoxCellObjectData, BoxCellObjectFeature, ColorBoxCellObjectData, ColorBoxCellObjectFeature>();
    classes.Add<EggCellObjectData, EggCellObjectFeature, OysterCellObjectData, OysterCellObjectFeature,
                ScrollBottleCellObjectData, ScrollBottleCellObjectFeature, VaseCellObjectData, VaseCellObjectFeature,
                WatermelonCellObjectData, WatermelonCellObjectFeature, NutCellObjectData, NutCellObjectFeature,
                Nut2CellObjectData, Nut2CellObjectFeature, WoodLogCellObjectData, WoodLogCellObjectFeature,
                SculptureCellObjectData, SculptureCellObjectFeature>();
    classes.Add<IceCellObjectData, IceCellObjectFeature, ChainCellObjectData, ChainCellObjectFeature>();
    classes.Add<TileCellObjectData, TileCellObjectFeature, PurpleTileCellObjectData, PurpleTileCellObjectFeature,
                TileGlowBoardComponentData, TileGlowBoardComponentFeature>();
    classes.Add<GrassCellObjectData, GrassCellObjectFeature, FlowerCellObjectData, FlowerCellObjectFeature,
                GrassSynchronizationBoardComponentData, GrassSynchronizationBoardComponentFeature>();
    classes.Add<GrowingIceCellObjectData, GrowingIceCellObjectFeature, GrowingIceBoardComponentData,
                GrowingIceBoardComponentFeature, GrowableFeatureParameter>();
    classes.Add<IronChainCellObjectData, IronChainCellObjectFeature, IronChainBoardComponentData,
                IronChainBoardComponentFeature>();
    classes.Add<BoxWithGemCellObjectData, BoxWithGemCellObjectFeature>();
    classes.Add<FireHydrantCellObjectData, FireHydrantCellObjectFeature, FireHydrantDamageApplicator,
                FireHydrantCellObjectModel>();
    classes.Add<IceDamageApplicator, ChainDamageApplicator, GrassDamageApplicator, BoxDamageApplicator,
                IceCreamDamageApplicator, SculptureDamageApplicator>();
}

static Records ColorBoxesOfAllColors() {
    Records boxes;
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
