#pragma once

namespace OrderedSerializer {
class DataClasses;
}

// Functions with which the folders of the rules register their classes and words. AddMatch3Classes() and ElementWords
// call all of them.
namespace Puzzle::Match3 {

class ElementWords;

// Classes that are stored in levels, rule sets and replays.
void AddBlockerClasses(OrderedSerializer::DataClasses& classes);
void AddBoosterClasses(OrderedSerializer::DataClasses& classes);
void AddElementClasses(OrderedSerializer::DataClasses& classes);
void AddEventClasses(OrderedSerializer::DataClasses& classes);
void AddFinishClasses(OrderedSerializer::DataClasses& classes);
void AddGeneratorClasses(OrderedSerializer::DataClasses& classes);
void AddGuideClasses(OrderedSerializer::DataClasses& classes);
void AddKindClasses(OrderedSerializer::DataClasses& classes);
void AddMatchingClasses(OrderedSerializer::DataClasses& classes);
void AddMechanismClasses(OrderedSerializer::DataClasses& classes);
void AddMovementClasses(OrderedSerializer::DataClasses& classes); // also those of board/
void AddPieceClasses(OrderedSerializer::DataClasses& classes);
void AddPlayingClasses(OrderedSerializer::DataClasses& classes); // also those of objectives/
void AddSpawningClasses(OrderedSerializer::DataClasses& classes);

// Names of elements in level texts.
void AddBlockerWords(ElementWords& words);
void AddGeneratorWords(ElementWords& words);
void AddKindWords(ElementWords& words);
void AddMechanismWords(ElementWords& words);
void AddPieceWords(ElementWords& words);

} // namespace Puzzle::Match3
