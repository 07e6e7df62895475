#include "match3/rules/mechanisms/Mechanisms.h"

#include "match3/rules/composition/ElementWords.h"
#include "match3/rules/mechanisms/BigBoxes.h"
#include "match3/rules/mechanisms/BirdHouse.h"
#include "match3/rules/mechanisms/ClockWithBird.h"
#include "match3/rules/mechanisms/ColorBar.h"
#include "match3/rules/mechanisms/DonutsBoxes.h"
#include "serializer/DataClasses.h"

namespace Puzzle::Match3 {

void AddMechanismClasses(OrderedSerializer::DataClasses& classes) {
    classes.Add<SafeBoxCellObjectData, SafeBoxCellObjectFeature, PinataCellObjectData, PinataCellObjectFeature,
                SandcastleCellObjectData, SandcastleCellObjectFeature>();
    classes.Add<DonutsBoxCellObjectData, DonutsBoxCellObjectFeature, DonutCellObjectData, DonutCellObjectFeature,
                BoxWithTargetsCellObjectData, BoxWithTargetsCellObjectFeature, BoxTargetDartCellObjectData,
                BoxTargetDartCellObjectFeature, DishWasherCellObjectData, DishWasherCellObjectFeature,
                DishWasherTargetDartCellObjectData, DishWasherTargetDartCellObjectFeature, DonutDamageApplicator>();
    classes.Add<ColorBarCellObjectData, ColorBarCellObjectFeature, ColorBigBoxTargetCellObjectData,
                ColorBigBoxTargetCellObjectFeature, ClockWithBirdCellObjectData, ClockWithBirdCellObjectFeature>();
    classes.Add<MailBoxCellObjectData, MailBoxCellObjectFeature, MailBoxObjectiveCellObjectData,
                MailBoxObjectiveCellObjectFeature, CupInSafeCellObjectData, CupInSafeCellObjectFeature,
                CupInSafeObjectiveCellObjectData, CupInSafeObjectiveCellObjectFeature, BirdHouseDamageApplicator>();
}

void AddMechanismWords(ElementWords& words) {
    words.Add("safe", [](LevelWords& w) { return Record<SafeBoxCellObjectData>(w.Number(5)); },
              {Record<SafeBoxCellObjectData>()});
    words.Add("pinata", [](LevelWords& w) { return Record<PinataCellObjectData>(w.Number(5)); },
              {Record<PinataCellObjectData>()});
    words.Add("sandcastle", [](LevelWords& w) { return Record<SandcastleCellObjectData>(w.Number(5)); },
              {Record<SandcastleCellObjectData>()});
    words.Add("donuts", [](LevelWords& w) { return Record<DonutsBoxCellObjectData>(w.Number(9)); },
              {Record<DonutCellObjectData>()});
    words.Add("targets", [](LevelWords& w) { return Record<BoxWithTargetsCellObjectData>(w.Number(11)); },
              {Record<BoxTargetDartCellObjectData>()});
    words.Add("dishwasher", [](LevelWords& w) { return Record<DishWasherCellObjectData>(w.Number(11)); },
              {Record<DishWasherTargetDartCellObjectData>()});
    words.Add("colorbar", [](LevelWords& w) { return Record<ColorBarCellObjectData>(w.Color({})); },
              {Record<ColorBigBoxTargetCellObjectData>()});
    words.AddWithHealth<ClockWithBirdCellObjectData>("clock", 2);
    words.Add("mailbox", [](LevelWords&) { return Record<MailBoxCellObjectData>(); },
              {Record<MailBoxObjectiveCellObjectData>()});
    words.Add("cups", [](LevelWords&) { return Record<CupInSafeCellObjectData>(); },
              {Record<CupInSafeObjectiveCellObjectData>()});
}

} // namespace Puzzle::Match3
