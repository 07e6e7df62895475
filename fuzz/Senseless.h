#pragma once

#include "engine/content/Json.h"

#include <optional>
#include <random>
#include <vector>

namespace Fuzz {

/// Changes JSON as a mistaken server or a spoiled save does: it stays well-formed, and says what makes no sense. The
/// same seed says the same.
class Senseless {
public:
    explicit Senseless(unsigned seed) : random(seed) {}

    /// So many of its values are others then.
    void Spoil(Engine::Json& json, int values);
    std::size_t Below(std::size_t limit) { return random() % limit; }

    /// Where the last change was, and what stands there now.
    std::string told;

private:
    void Change(Engine::Json& value);

    std::mt19937 random;
};

/// One field that is wrong, or absent.
struct Mistake {
    std::vector<std::string> path; // from the root
    std::optional<Engine::Json> value;
    bool isLong = false; // a list that has its first entry as often as an answer has room for

    Engine::Json In(Engine::Json whole) const;
    std::string ToText() const;
};
/// Each field in turn is absent, of another kind, empty, below zero, huge, or a name that nobody knows. Of lists the
/// first entry stands for all.
std::vector<Mistake> AllMistakes(const Engine::Json& json);

} // namespace Fuzz
