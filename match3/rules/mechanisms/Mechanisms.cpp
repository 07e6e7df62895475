#include "match3/rules/mechanisms/Mechanisms.h"

#include "match3/rules/composition/ElementWords.h"
#include "match3/rules/mechanisms/BigBoxes.h"
#include "serializer/DataClasses.h"

namespace Puzzle::Match3 {

void AddMechanismClasses(OrderedSerializer::DataClasses& classes) {
    classes.Add<SafeBoxCellObjectData, SafeBoxCellObjectFeature, PinataCellObjectData, PinataCellObjectFeature,
                SandcastleCellObjectData, SandcastleCellObjectFeature>();
}

void AddMechanismWords(ElementWords& words) {
    words.Add("safe", [](LevelWords& w) { return Record<SafeBoxCellObjectData>(w.Number(5)); },
              {Record<SafeBoxCellObjectData>()});
    words.Add("pinata", [](LevelWords& w) { return Record<PinataCellObjectData>(w.Number(5)); },
              {Record<PinataCellObjectData>()});
    words.Add("sandcastle", [](LevelWords& w) { return Record<SandcastleCellObjectData>(w.Number(5)); },
              {Record<SandcastleCellObjectData>()});
}

} // namespace Puzzle::Match3
