#pragma once

#include "base/Text.h"
#include "match3/rules/composition/FeatureTable.h"
#include "match3/rules/elements/Color.h"
#include "match3/rules/movement/Direction.h"

#include <functional>
#include <initializer_list>
#include <map>
#include <stdexcept>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Puzzle::Match3 {

/// Reads one statement of a level text, word by word. All functions throw if a word is missing or wrong.
class LevelWords {
public:
    explicit LevelWords(std::string_view text);

    bool AtEnd() const { return next == words.size(); }
    /// Throws if there are words that have not been read.
    void CheckEnd() const;
    const std::string& Next();
    int Number();
    bool HasNumber() const { return !AtEnd() && Base::ParseNumber<std::int32_t>(words[next]); }
    int Number(int fallback) { return AtEnd() ? fallback : Number(); }
    Match3::Color Color();
    Match3::Color Color(Match3::Color fallback) { return AtEnd() ? fallback : Color(); }
    Match3::Direction Direction(); // up, right, down or left
    Match3::Direction Direction(Match3::Direction fallback) { return AtEnd() ? fallback : Direction(); }

    template <class T>
    T OneOf(std::initializer_list<std::pair<std::string_view, T>> meanings) {
        const std::string& word = Next();
        for (auto& [name, meaning] : meanings)
            if (name == word) return meaning;
        throw std::runtime_error("\"" + word + "\" means nothing here");
    }

private:
    std::vector<std::string> words;
    std::size_t next = 0;
};

/// Names of the elements in level texts. Each folder of elements has a function that adds its own:
///
///     words.Add("colorbox", [](LevelWords& w) {
///         const Color color = w.Color();
///         return Record<ColorBoxCellObjectData>(w.Number(1), color);
///     });
class ElementWords {
public:
    using Maker = std::function<std::shared_ptr<ICellObjectData>(LevelWords&)>;

    ElementWords();

    /// `goal` lists the records that count for a goal such as "goal 7 box"; empty = the element can't be a goal.
    void Add(std::string_view name, Maker make, Records goal = {});

    /// Adds an element of which levels only give the health: "box 3". Without a number it has the full health.
    template <class T>
    void AddWithHealth(std::string_view name, int maxHealth) {
        Add(name, [maxHealth](LevelWords& w) { return Record<T>(w.Number(maxHealth)); }, RecordsUpTo<T>(maxHealth));
    }

    /// Returns null if no element has that name.
    std::shared_ptr<ICellObjectData> Make(const std::string& name, LevelWords& words) const;
    Records Goal(const std::string& name) const;
    std::vector<std::string> Names() const;

private:
    struct Word {
        Maker Make;
        Records Goal;
    };
    std::map<std::string, Word, std::less<>> words;
};

} // namespace Puzzle::Match3
