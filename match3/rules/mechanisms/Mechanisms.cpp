#include "match3/rules/mechanisms/Mechanisms.h"

#include "match3/rules/board/Chip.h"
#include "match3/rules/composition/ElementWords.h"
#include "match3/rules/composition/RulesSettings.h"
#include "match3/rules/mechanisms/Artifacts.h"
#include "match3/rules/mechanisms/BasketballField.h"
#include "match3/rules/mechanisms/BirdArtifact.h"
#include "match3/rules/mechanisms/Drill.h"
#include "match3/rules/mechanisms/JumpingFrog.h"
#include "match3/rules/mechanisms/Shredder.h"
#include "match3/rules/mechanisms/SlotMachine.h"
#include "match3/rules/mechanisms/TeslaCoil.h"
#include "serializer/DataClasses.h"

namespace Puzzle::Match3 {

void AddMechanismClasses(OrderedSerializer::DataClasses& classes) {
    classes.Add<ArtifactReceiverCellObjectData, ArtifactReceiverCellObjectFeature, Artifact2x2CellObjectData,
                Artifact2x2CellObjectFeature, JumpingFrogCellObjectData, JumpingFrogCellObjectFeature,
                JumpingFrogBoardComponentData, JumpingFrogBoardComponentFeature>();
    classes.Add<ShredderCellObjectData, ShredderCellObjectFeature>();
    classes.Add<SlotMachineCellObjectData, SlotMachineCellObjectFeature>();
    classes.Add<TeslaCoilCellObjectData, TeslaCoilCellObjectFeature>();
    classes.Add<DrillCellObjectData, DrillCellObjectFeature>();
    classes.Add<BirdArtifactCellObjectData, BirdArtifactCellObjectFeature, BirdArtifactBoardComponentData,
                BirdArtifactBoardComponentFeature, BirdArtifactProjectileCellObjectData,
                BirdArtifactProjectileCellObjectFeature, BeeHiveCellObjectModel, BeeProjectileCellObjectModel>();
    classes.Add<BasketballFieldCellObjectData, BasketballFieldCellObjectFeature>();
}

void AddMechanismWords(ElementWords& words) {
    words.Add("receiver", [](LevelWords&) { return Record<ArtifactReceiverCellObjectData>(); });
    words.AddWithHealth<Artifact2x2CellObjectData>("artifact", 6);
    words.Add("frog", [](LevelWords&) { return Record<JumpingFrogCellObjectData>(); },
              {Record<JumpingFrogCellObjectData>()});
    words.Add("shredder",
              [](LevelWords& w) {
                  const Direction way = w.Direction(Direction::Up);
                  return Record<ShredderCellObjectData>(w.Number(3), way);
              },
              {Record<ShredderCellObjectData>()});
    words.Add("slotmachine", [](LevelWords& w) { return Record<SlotMachineCellObjectData>(w.Next()); },
              {Record<SlotMachineCellObjectData>()});
    words.AddWithHealth<TeslaCoilCellObjectData>("tesla", 9);
    words.Add("drill", [](LevelWords& w) {
        const Direction way = w.Direction(Direction::Right);
        const auto piece = Record<ChipCellObjectData>(w.Color(ColorEnum::Red));
        return Record<DrillCellObjectData>(Order::For(piece, w.Number(10)), way);
    });
    words.Add("birdartifact", [](LevelWords&) { return Record<BirdArtifactCellObjectData>(); },
              {Record<BirdArtifactCellObjectData>()});
    words.Add("curtain", [](LevelWords& w) {
        const int width = w.Number(), height = w.Number();
        const auto piece = Record<ChipCellObjectData>(w.Color(ColorEnum::Red));
        return Record<BasketballFieldCellObjectData>(width, height, Order::For(piece, w.Number(10)));
    });
}

} // namespace Puzzle::Match3
