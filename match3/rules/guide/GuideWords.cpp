/*
 * Reads one guide step from the words of a level text. The first word names the kind and selects
 * the class of the record; after it come keywords in free order, until the words end. The fields
 * of the class decide at compile time which keywords are accepted, so a step without cells rejects
 * keywords about cells. Unknown kinds and keywords throw.
 */
#include "match3/rules/guide/GuideWords.h"

#include "match3/rules/composition/ElementWords.h"
#include "match3/rules/guide/GuideData.h"
#include "match3/rules/guide/GuideSteps.h"

#include <algorithm>

namespace Puzzle::Match3 {

namespace {

FixedVector2 ReadPoint(LevelWords& words) {
    const int x = words.Number(), y = words.Number();
    return {x, y};
}

// Reads at least one point, and more as long as numbers follow: "2 3 3 3" gives (2,3) and (3,3).
// Points are appended to what the list holds already.
void ReadPoints(LevelWords& words, std::vector<FixedVector2>& points) {
    do points.push_back(ReadPoint(words));
    while (words.HasNumber());
}

/// Reads the rest of a step: the text, which all steps have, and the cells, if it has any.
template <class TStep>
std::shared_ptr<GuideStepData> ReadRest(LevelWords& words, std::shared_ptr<TStep> step) {
    while (!words.AtEnd()) {
        const std::string& keyword = words.Next();
        if (keyword == "says") {
            step->TextId = words.Next();
            step->TextPosition = ReadPoint(words);
            continue;
        }
        if constexpr (requires { step->SelectionPositions; })
            if (keyword == "shows") {
                ReadPoints(words, step->SelectionPositions);
                continue;
            }
        // Among the records read here, just the one for "Move" has swap cells, so the four
        // keywords below are errors in other steps.
        if constexpr (requires { step->SwapPositions; }) {
            if (keyword == "swipe") {
                ReadPoints(words, step->SwapPositions);
                std::ranges::reverse(step->SwapPositions); // the finger of the view moves towards the first cell
                continue;
            }
            if (keyword == "tap") {
                ReadPoints(words, step->TapPositions);
                continue;
            }
            if (keyword == "raised") {
                step->RaiseCellObjectsEnabled = true;
                continue;
            }
            if (keyword == "freely") {
                step->IsHardTutorial = false;
                continue;
            }
        }
        throw std::runtime_error("\"" + keyword + "\" means nothing here");
    }
    return step;
}

} // namespace

std::shared_ptr<GuideStepData> ReadGuideStep(LevelWords& words) {
    using namespace GuideStepDataIds;
    const std::string& kind = words.Next();
    if (kind == "Move") {
        auto step = std::make_shared<Match3GuideStepData>();
        // Moves from a text show the finger, although the field is off by default.
        step->IsFingerEnabled = true;
        return ReadRest(words, std::move(step));
    }
    // The word itself becomes the `Id`, by which the running step's kind is looked up later.
    const auto read = [&]<class TStep>(std::shared_ptr<TStep> step) {
        step->Id = kind;
        return ReadRest(words, std::move(step));
    };
    const std::optional<bool> namesCells = NamesCells(kind);
    if (!namesCells) throw std::runtime_error("The guide knows no \"" + kind + "\"");
    if (!*namesCells) return read(std::make_shared<CustomGuideStepData>());
    auto step = std::make_shared<CustomM3GuideStepData>();
    // These kinds wait until the board offers their move, so they have to come after the other
    // steps.
    step->IsAdditional = kind == BonusActivate || kind == BonusCreate || kind == BonusCombo;
    return read(std::move(step));
}

} // namespace Puzzle::Match3
