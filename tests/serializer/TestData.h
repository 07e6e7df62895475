/*
 * Builds a sample object graph for exercising the serializer. Each record names its stored fields
 * in one Serialize(), so the order of that list is the order in which the serializer meets them.
 * MakeLevel() fills a Level through MakeChip() and MakeBox(), mixing set, null and empty values,
 * and AllClasses() gathers the three concrete record classes. IPiece has no Guid and is not among
 * them.
 */
#pragma once

#include "base/OrderedMap.h"
#include "serializer/Collections.h"
#include "serializer/DataClasses.h"

// A small level with a field of each kind that records can have.
namespace TestData {

using namespace OrderedSerializer;

struct Position {
    std::int32_t x = 0, y = 0;

    void Serialize(IOrderedSerializer& s) { s.AddAny(x, y); }
    bool operator==(const Position&) const = default;
};

class IPiece : public IVersionedData {};

class Chip : public DataClass<Chip, IPiece> {
public:
    static constexpr std::string_view Guid = "0A5D3F0E-3B63-4C0A-9B5C-0D6C1B1E0001";
    std::int32_t color = 0;
    int timesSeen = 0; // not stored

    void Serialize(IOrderedSerializer& s) override { s.Add(color); }
};

class Box : public DataClass<Box, IPiece> {
public:
    static constexpr std::string_view Guid = "0A5D3F0E-3B63-4C0A-9B5C-0D6C1B1E0002";
    std::uint8_t health = 1;
    std::shared_ptr<IPiece> content;
    bool isLocked = true;

    std::uint8_t Version() const override { return 1; }
    void Serialize(IOrderedSerializer& s) override {
        // Versions 0 and 1 are accepted. A higher one throws before any field is touched.
        if (s.Version() > 1) throw std::runtime_error("Unexpected version: " + std::to_string(s.Version()));
        s.AddAny(health, content);
        // Data of version 0 has no such field, so a box read from it keeps the default, true.
        if (s.Version() >= 1) s.Add(isLocked);
    }
};

// The gap in the values separates a stored number from a position in the list: Wild is 7, not 1.
enum class Mood : std::uint8_t { Calm, Wild = 7 };

class Level : public DataClass<Level, IDataStruct> {
public:
    static constexpr std::string_view Guid = "0A5D3F0E-3B63-4C0A-9B5C-0D6C1B1E0003";
    std::string name;
    std::optional<std::string> hint;
    Mood mood = Mood::Calm;
    std::vector<std::shared_ptr<IPiece>> pieces;
    std::vector<std::vector<Position>> shapes;
    std::shared_ptr<std::vector<std::int32_t>> seeds;
    std::optional<std::vector<bool>> flags;
    Base::OrderedMap<std::string, std::shared_ptr<IPiece>> extras;

    void Serialize(IOrderedSerializer& s) override { s.AddAny(name, hint, mood, pieces, shapes, seeds, flags, extras); }
};

inline std::shared_ptr<Chip> MakeChip(int color) {
    auto chip = std::make_shared<Chip>();
    chip->color = color;
    return chip;
}

inline std::shared_ptr<Box> MakeBox(std::shared_ptr<IPiece> content) {
    auto box = std::make_shared<Box>();
    box->content = std::move(content);
    return box;
}

inline std::shared_ptr<Level> MakeLevel() {
    auto level = std::make_shared<Level>();
    level->name = "Кухня";
    level->mood = Mood::Wild;
    // The list mixes both piece classes with a null entry, a box that holds a chip and a box whose
    // content is null.
    level->pieces = {MakeChip(3), nullptr, MakeBox(MakeChip(4)), MakeChip(5), MakeBox(nullptr)};
    // The second shape has no positions, which covers an empty list inside a list.
    level->shapes = {{{1, 2}, {3, -4}}, {}};
    level->seeds = std::make_shared<std::vector<std::int32_t>>(std::vector{7, 8});
    // The hint and flags fields stay unset, so the level also covers optionals without a value.
    level->extras = {{"one", MakeChip(1)}, {"none", nullptr}};
    return level;
}

inline DataClasses AllClasses() {
    DataClasses classes;
    classes.Add<Chip, Box, Level>();
    return classes;
}

} // namespace TestData
