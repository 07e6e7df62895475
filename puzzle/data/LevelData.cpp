/*
 * Reads and writes a level with its game data and metadata, choosing the fields by stored version
 * and rejecting versions above 2.
 */
#include "puzzle/data/LevelData.h"

#include "serializer/Collections.h"

#include <stdexcept>

namespace Puzzle {

namespace {

void CheckVersion(std::uint8_t version) {
    if (version > 2) throw std::runtime_error("Unexpected version: " + std::to_string(version));
}

} // namespace

void MetaData::Serialize(OrderedSerializer::IOrderedSerializer& s) { s.AddAny(Data); }

void GameData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    CheckVersion(s.Version());
    // Version 0 lacks the seed fields, which then keep their values.
    if (s.Version() > 0) s.AddAny(GenerateSeed, SeedIndex, SeedsList);
    s.AddAny(BoardData);
}

void LevelData::Serialize(OrderedSerializer::IOrderedSerializer& s) {
    CheckVersion(s.Version());
    if (s.Version() == 0) {
        std::string unusedText; // only the first version has it
        // Has to be read although it is dropped, because GameData follows it in the stream.
        s.AddAny(unusedText);
    }
    s.AddAny(GameData);
    if (s.Version() == 2) s.AddAny(MetaData);
}

} // namespace Puzzle
