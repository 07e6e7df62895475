#pragma once

#include "engine/content/Json.h"

#include <optional>
#include <random>
#include <vector>

namespace Fuzz {

/// Changes JSON like a faulty server or a damaged save: it stays well-formed, but has values that make no sense. The
/// same seed leads to the same changes.
class JsonCorruptor {
public:
    explicit JsonCorruptor(unsigned seed) : random(seed) {}

    /// Changes `count` values.
    void Corrupt(Engine::Json& json, int count);
    std::size_t RandomBelow(std::size_t limit) { return random() % limit; }

    /// Path and new value of each change so far.
    std::string changeLog;

private:
    void Change(Engine::Json& value);

    std::mt19937 random;
};

/// One field that is wrong or missing.
struct Mistake {
    std::vector<std::string> path;     // from the root
    std::optional<Engine::Json> value; // wrong value; nothing = the field is missing, or isLong
    bool isLong = false;               // the list repeats its first entry, up to 999 times

    Engine::Json ApplyTo(Engine::Json root) const;
    std::string ToText() const;
    /// Returns true if one of the mistakes is inside the other's field.
    bool Overlaps(const Mistake& other) const;
};
/// Returns mistakes for each field: missing, of another type, empty, negative, huge, or with an unknown name. In lists,
/// the first entry stands for all.
std::vector<Mistake> AllMistakes(const Engine::Json& json);

} // namespace Fuzz
