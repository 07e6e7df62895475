/*
 * Turns statements of a level text into records of elements. The constructor fills a map from
 * names to makers and goal lists. Make looks up the maker, which reads its arguments from a
 * LevelWords whose position only moves forward. Make doesn't look for leftover words, so CheckEnd
 * has to be called after it.
 */
#include "match3/rules/composition/ElementWords.h"

#include "match3/rules/composition/Registration.h"

namespace Puzzle::Match3 {

LevelWords::LevelWords(std::string_view text) : words(Base::Split(std::string(text), " ")) { std::erase(words, ""); }

const std::string& LevelWords::Next() {
    // The position moves only if there is a word. The reference points into the list, so it stays
    // valid while further words are read.
    return AtEnd() ? throw std::runtime_error("There is a word missing") : words[next++];
}

void LevelWords::CheckEnd() const {
    if (!AtEnd()) throw std::runtime_error("\"" + words[next] + "\" means nothing here");
}

int LevelWords::Number() {
    const std::string& word = Next();
    const auto number = Base::ParseNumber<std::int32_t>(word);
    return number ? *number : throw std::runtime_error("\"" + word + "\" is no number");
}

Color LevelWords::Color() {
    const std::string& word = Next();
    const auto color = Base::ValueOf<ColorEnum>(word);
    return color ? Match3::Color(*color) : throw std::runtime_error("\"" + word + "\" is no colour");
}

Direction LevelWords::Direction() {
    return OneOf<Match3::Direction>({{"up", Match3::Direction::Up},
                                     {"right", Match3::Direction::Right},
                                     {"down", Match3::Direction::Bottom},
                                     {"left", Match3::Direction::Left}});
}

ElementWords::ElementWords() {
    AddPieceWords(*this);
    AddBlockerWords(*this);
    AddMechanismWords(*this);
    AddGeneratorWords(*this);
    AddKindWords(*this);
}

void ElementWords::Add(std::string_view name, Maker make, Records goal) {
    // A taken name keeps its first entry and throws, so a clash between two groups of words
    // already shows in the constructor.
    if (!words.try_emplace(std::string(name), std::move(make), std::move(goal)).second)
        throw std::logic_error("Two elements are called \"" + std::string(name) + "\"");
}

std::shared_ptr<ICellObjectData> ElementWords::Make(const std::string& name, LevelWords& line) const {
    const auto word = words.find(name);
    return word == words.end() ? nullptr : word->second.Make(line);
}

std::vector<std::string> ElementWords::Names() const {
    std::vector<std::string> names;
    for (auto& [name, word] : words) names.push_back(name);
    return names;
}

Records ElementWords::Goal(const std::string& name) const {
    const auto word = words.find(name);
    // An unknown name gives the same empty list as an element that can't be a goal.
    return word == words.end() ? Records() : word->second.Goal;
}

} // namespace Puzzle::Match3
