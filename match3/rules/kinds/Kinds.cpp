/*
 * Registers the charged boxes, the shooting range, the dart and the migratory void with the
 * serializer and with the vocabulary of level texts. One function lists the classes that can be
 * stored; the other maps each word to a function that builds a record from the words after it.
 */
#include "match3/rules/composition/ElementWords.h"
#include "match3/rules/composition/Registration.h"
#include "match3/rules/kinds/ChargedBoxes.h"
#include "match3/rules/kinds/Dart.h"
#include "match3/rules/kinds/ShootingRange.h"
#include "match3/rules/movement/MigratoryVoid.h"
#include "serializer/DataClasses.h"

#include <stdexcept>
#include <string>

namespace Puzzle::Match3 {

void AddKindClasses(OrderedSerializer::DataClasses& classes) {
    AddFeatures<DynamiteBoxCellObjectFeature, DynamiteBarrelCellObjectFeature, FridgeCellObjectFeature,
                SodaCellObjectFeature>(classes);
    AddFeatures<ShootingRangeCellObjectFeature, ShootingRangeBoardComponentFeature, DartCellObjectFeature,
                MigratoryVoidCellObjectFeature, MigratoryVoidBoardComponentFeature>(classes);
    // Not a feature, so it is added by itself; the shooting range stores its groups as objects of
    // this class.
    classes.Add<TileGroup>();
}

void AddKindWords(ElementWords& words) {
    // Takes all the remaining words as colours and pads the list to `count` with colourless items.
    // A fridge with two colours gets two colourless ones; with five, it throws.
    const auto readColors = [](LevelWords& w, std::size_t count) {
        std::vector<Color> colors;
        while (!w.AtEnd()) colors.push_back(w.Color());
        if (colors.size() > count) throw std::runtime_error("There is room for " + std::to_string(count) + " colours");
        colors.resize(count);
        return colors;
    };
    words.Add("dynamite", [=](LevelWords& w) { return Record<DynamiteBoxCellObjectData>(readColors(w, 8)); },
              {Record<DynamiteBarrelCellObjectData>()});
    words.Add("fridge", [=](LevelWords& w) { return Record<FridgeCellObjectData>(readColors(w, 4)); },
              {Record<SodaCellObjectData>()});
    words.Add("target", [](LevelWords&) { return Record<ShootingRangeCellObjectData>(); },
              {Record<ShootingRangeCellObjectData>()});
    words.Add("dart", [](LevelWords& w) { return Record<DartCellObjectData>(w.Color()); });
    words.Add("void", [](LevelWords&) { return Record<MigratoryVoidCellObjectData>(); });
}

} // namespace Puzzle::Match3
