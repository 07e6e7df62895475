/*
 * Makes the large board elements known in two places: their classes to the serializer, and their
 * words to the reader of level texts. AddMechanismClasses() hands over types only. For a word,
 * AddMechanismWords() gives a function that builds the element's record from the parameters in the
 * text, often with a list of records that belong to the word. The lambdas capture nothing, so a
 * record depends only on what they read from LevelWords and on the constants here. An element that
 * is both stored and named in texts has to be entered in both functions.
 */
#include "match3/rules/blockers/Breakables.h"
#include "match3/rules/blockers/GrassAndFlower.h"
#include "match3/rules/blockers/Tiles.h"
#include "match3/rules/board/Chip.h"
#include "match3/rules/composition/ElementWords.h"
#include "match3/rules/composition/Registration.h"
#include "match3/rules/composition/RulesSettings.h"
#include "match3/rules/mechanisms/Artifacts.h"
#include "match3/rules/mechanisms/BasketballField.h"
#include "match3/rules/mechanisms/BeeHive.h"
#include "match3/rules/mechanisms/BigBoxes.h"
#include "match3/rules/mechanisms/BirdHouse.h"
#include "match3/rules/mechanisms/ClockWithBird.h"
#include "match3/rules/mechanisms/ColorBar.h"
#include "match3/rules/mechanisms/Conveyor.h"
#include "match3/rules/mechanisms/DonutsBoxes.h"
#include "match3/rules/mechanisms/Drill.h"
#include "match3/rules/mechanisms/JumpingFrog.h"
#include "match3/rules/mechanisms/Kits.h"
#include "match3/rules/mechanisms/Pots.h"
#include "match3/rules/mechanisms/Shredder.h"
#include "match3/rules/mechanisms/SlotMachine.h"
#include "match3/rules/mechanisms/TeslaCoil.h"
#include "serializer/DataClasses.h"

namespace Puzzle::Match3 {

void AddMechanismClasses(OrderedSerializer::DataClasses& classes) {
    AddFeatures<SafeBoxCellObjectFeature, PinataCellObjectFeature, SandcastleCellObjectFeature>(classes);
    AddFeatures<DonutsBoxCellObjectFeature, DonutCellObjectFeature, BoxWithTargetsCellObjectFeature,
                BoxTargetDartCellObjectFeature, DishWasherCellObjectFeature, DishWasherTargetDartCellObjectFeature>(
        classes);
    // The applicator is no cell object feature, so it goes in through Add() directly and not
    // through AddFeatures().
    classes.Add<DonutDamageApplicator>();
    AddFeatures<ColorBarCellObjectFeature, ColorBigBoxTargetCellObjectFeature, ClockWithBirdCellObjectFeature>(classes);
    AddFeatures<ArtifactReceiverCellObjectFeature, Artifact2x2CellObjectFeature, JumpingFrogCellObjectFeature,
                JumpingFrogBoardComponentFeature>(classes);
    AddFeatures<ShredderCellObjectFeature>(classes);
    AddFeatures<SlotMachineCellObjectFeature>(classes);
    AddFeatures<TeslaCoilCellObjectFeature>(classes);
    // Each kit comes with two features: its own, and that of the objective from whose record the
    // kit feature builds its GoalCellObjectData.
    AddFeatures<LampKitCellObjectFeature, LampObjectiveCellObjectFeature, BombStoneKitCellObjectFeature,
                BombStoneObjectiveCellObjectFeature>(classes);
    AddFeatures<ConveyorCellObjectFeature>(classes);
    // The parcel's record and feature are both named here, in contrast to the AddFeatures() calls,
    // which name features alone.
    classes.Add<ConveyorParcelObjectiveCellObjectData, ConveyorParcelCellObjectFeature>();
    AddFeatures<MailBoxCellObjectFeature, MailBoxObjectiveCellObjectFeature, CupInSafeCellObjectFeature,
                CupInSafeObjectiveCellObjectFeature>(classes);
    classes.Add<BirdHouseDamageApplicator>();
    AddFeatures<FlowerPotCellObjectFeature, BasketWithIvyCellObjectFeature>(classes);
    AddFeatures<DrillCellObjectFeature, BasketballFieldCellObjectFeature, TreasureMapCellObjectFeature>(classes);
    AddFeatures<BirdArtifactCellObjectFeature, BirdArtifactBoardComponentFeature,
                BirdArtifactProjectileCellObjectFeature>(classes);
    classes.Add<BeeHiveCellObjectModel, BeeProjectileCellObjectModel>();
    AddFeatures<BeeHiveCellObjectFeature, BeeHiveBoardComponentFeature, BeeProjectileCellObjectFeature>(classes);
    AddFeatures<BirdHouseCellObjectFeature, BirdHouseObjectiveCellObjectFeature>(classes);
}

// Each read from `w` moves on in the text, so the order of the reads is the order of the
// parameters that designers write. C++ leaves open in which order the arguments of a function call
// are evaluated. Lambdas with several parameters therefore read into local variables first, and
// leave at most one read inside the final call.
void AddMechanismWords(ElementWords& words) {
    words.Add("safe", [](LevelWords& w) { return Record<SafeBoxCellObjectData>(w.Number(5)); },
              {Record<SafeBoxCellObjectData>()});
    words.Add("pinata", [](LevelWords& w) { return Record<PinataCellObjectData>(w.Number(5)); },
              {Record<PinataCellObjectData>()});
    // The text gives one number only. The tile record inside the sandcastle is fixed here; the
    // flower pot and the basket below get their inner records in the same way.
    words.Add(
        "sandcastle",
        [](LevelWords& w) { return Record<SandcastleCellObjectData>(w.Number(5), Record<TileCellObjectData>(2)); },
        {Record<SandcastleCellObjectData>()});
    // The list can name another record than the one that the word builds: here the single donut,
    // not the box. The darts of the next two words follow the same pattern.
    words.Add("donuts", [](LevelWords& w) { return Record<DonutsBoxCellObjectData>(w.Number(9)); },
              {Record<DonutCellObjectData>()});
    words.Add("targets", [](LevelWords& w) { return Record<BoxWithTargetsCellObjectData>(w.Number(11)); },
              {Record<BoxTargetDartCellObjectData>()});
    words.Add("dishwasher", [](LevelWords& w) { return Record<DishWasherCellObjectData>(w.Number(11)); },
              {Record<DishWasherTargetDartCellObjectData>()});
    words.Add("colorbar", [](LevelWords& w) { return Record<ColorBarCellObjectData>(w.Color({})); },
              {Record<ColorBigBoxTargetCellObjectData>()});
    words.Add("receiver", [](LevelWords&) { return Record<ArtifactReceiverCellObjectData>(); });
    words.AddWithHealth<Artifact2x2CellObjectData>("artifact", 6);
    words.Add("frog", [](LevelWords&) { return Record<JumpingFrogCellObjectData>(); },
              {Record<JumpingFrogCellObjectData>()});
    words.Add("shredder",
              [](LevelWords& w) {
                  // The direction comes first in the text but second in the record. If both reads
                  // stood in the call below, the number might be read first and take the word of
                  // the direction.
                  const Direction direction = w.Direction(Direction::Up);
                  return Record<ShredderCellObjectData>(w.Number(3), direction);
              },
              {Record<ShredderCellObjectData>()});
    words.Add("slotmachine", [](LevelWords& w) { return Record<SlotMachineCellObjectData>(w.Next()); },
              {Record<SlotMachineCellObjectData>()});
    words.AddWithHealth<TeslaCoilCellObjectData>("tesla", 9);
    words.Add("conveyor",
              [](LevelWords& w) {
                  // The belt has no fixed length, so the loop takes all remaining words as
                  // directions. No other parameter can follow them. Without parameters the belt is
                  // empty.
                  std::vector<Direction> belt;
                  while (!w.AtEnd()) belt.push_back(w.Direction());
                  return Record<ConveyorCellObjectData>(std::move(belt));
              },
              {Record<ConveyorParcelObjectiveCellObjectData>()});
    // Parameters: width, height.
    words.Add("lamps",
              [](LevelWords& w) {
                  // Read before the call, because two reads among its arguments could swap width
                  // and height.
                  const int width = w.Number(1);
                  return Record<LampKitCellObjectData>(width, w.Number(1));
              },
              {Record<LampObjectiveCellObjectData>()});
    words.Add("bombstones",
              [](LevelWords& w) {
                  // Variables in one declaration are initialised from left to right, so the width
                  // is read before the height here too.
                  const int width = w.Number(1), height = w.Number(1);
                  std::vector<CellOffset> cells;
                  // Fills the rectangle column by column, starting at the element's own cell. The
                  // record has to contain that cell, unlike the offsets for IKit::SetUp(), which
                  // are those of the other parts. For width 2 and height 2 the list is {0, 0}, {0,
                  // 1}, {1, 0}, {1, 1}.
                  for (int x = 0; x < width; ++x)
                      for (int y = 0; y < height; ++y) cells.push_back({x, y});
                  return Record<BombStoneKitCellObjectData>(cells);
              },
              {Record<BombStoneObjectiveCellObjectData>()});
    words.AddWithHealth<ClockWithBirdCellObjectData>("clock", 2);
    words.Add("mailbox", [](LevelWords&) { return Record<MailBoxCellObjectData>(); },
              {Record<MailBoxObjectiveCellObjectData>()});
    words.Add("birdhouse", [](LevelWords&) { return Record<BirdHouseCellObjectData>(); },
              {Record<BirdHouseObjectiveCellObjectData>()});
    words.Add("cups", [](LevelWords&) { return Record<CupInSafeCellObjectData>(); },
              {Record<CupInSafeObjectiveCellObjectData>()});
    words.Add(
        "flowerpot",
        [](LevelWords& w) { return Record<FlowerPotCellObjectData>(w.Number(2), Record<PurpleTileCellObjectData>(1)); },
        {Record<FlowerPotCellObjectData>()});
    words.Add(
        "basket",
        [](LevelWords& w) { return Record<BasketWithIvyCellObjectData>(w.Number(3), Record<GrassCellObjectData>(1)); },
        RecordsUpTo<BasketWithIvyCellObjectData>(3));
    words.Add("drill", [](LevelWords& w) {
        // The parameters are direction, colour and number, in this order, although the record
        // takes the order first and the direction last. This word has no list of records.
        const Direction direction = w.Direction(Direction::Right);
        const auto piece = Record<ChipCellObjectData>(w.Color(ColorEnum::Red));
        return Record<DrillCellObjectData>(Order::For(piece, w.Number(10)), direction);
    });
    words.Add("birdartifact", [](LevelWords&) { return Record<BirdArtifactCellObjectData>(); },
              {Record<BirdArtifactCellObjectData>()});
    words.Add("beehive", [](LevelWords&) { return Record<BeeHiveCellObjectData>(); },
              {Record<BeeHiveCellObjectData>()});
    // Parameters: width, height, colour of the chips that it wants, their number.
    words.Add("basketball", [](LevelWords& w) {
        const int width = w.Number(2), height = w.Number(2);
        // The chip becomes the only member of the order's goal, see Order::For(). The number after
        // the colour is how many of them the field wants.
        const auto piece = Record<ChipCellObjectData>(w.Color(ColorEnum::Red));
        return Record<BasketballFieldCellObjectData>(width, height, Order::For(piece, w.Number(10)));
    });
    words.Add("treasuremap",
              [](LevelWords& w) {
                  // Both values are needed twice, for the size and for the count, and a second
                  // read would take the next word of the text. The map wants one piece for each of
                  // its cells: width 3 and height 2 give a count of 6. Its goal is a group of
                  // several records, so Order::For(), which wraps a single piece, does not fit.
                  const int width = w.Number(2), height = w.Number(2);
                  return Record<TreasureMapCellObjectData>(
                      width, height,
                      Order{.Count = width * height,
                            .UpdatePriority = 1,
                            .Goal = GroupOf(RecordsUpTo<ScrollBottleCellObjectData>(2))});
              },
              {Record<TreasureMapCellObjectData>()});
}

} // namespace Puzzle::Match3
