/*
 * Goes through the list of element words, lets the rules make a record from each, and reports
 * those whose type has neither a view template nor a place among the exceptions, and likewise for
 * icons.
 */
#include "tests/match3/rules/composition/EveryElement.h"

#include "engine/content/Content.h"
#include "match3/rules/composition/ElementWords.h"
#include "match3/view/pieces/ObjectIconFactory.h"
#include "tests/match3/view/ElementsOnScreen.h"

#include <set>

using namespace Puzzle::Match3;

TEST_F(ElementsOnScreen, EveryElementHasAViewAndAnIcon) {
    const std::set<std::string> drawnByTheBoard{"growingice", "void"};
    const std::set<std::string> withoutIcon{"colorbar", "conveyor", "lamps", "bombstones", "void"}; // goals show others
    const ElementWords elements;
    for (const std::string element : Elements) {
        // Splits a text such as "sandcastle 1" into the word and its arguments. Without a space,
        // find returns npos, so the whole text is the word and the arguments are empty.
        const std::string word = element.substr(0, element.find(' '));
        LevelWords arguments(element.substr(word.size()));
        const auto record = elements.Make(word, arguments);
        if (!record) continue; // a spawner or a portal, which are no elements of their own
        const std::string name(record->TypeId());
        EXPECT_TRUE(drawnByTheBoard.contains(word) || app.content.Load<Engine::SceneObject>("match3/CellObject" + name))
            << word << " is invisible: content/templates/match3/CellObject" << name << ".json is missing";
        EXPECT_TRUE(withoutIcon.contains(word) || ObjectIconFactory().ConstructIcon(*record))
            << word << " has no icon: content/art/match3/" << name << ".svg is missing";
    }
}
