/*
 * Prints nested records as an indented text tree and compares it with the exact layout, so every
 * space counts: records in a list get a block each, with a comma even after the last, while
 * numbers share one line.
 */
#include "spare/online/network/ObjectTreeView.h"

#include <gtest/gtest.h>

using namespace ZephOnline;

TEST(ObjectTreeViewTest, ShowsTheFieldsOfARecord) {
    struct Shelf {
        std::string name;
        std::vector<int> books;
        void Describe(Base::Fields& f) { FIELDS(f, name, books); }
    };
    struct Room {
        bool isOpen = true;
        std::vector<Shelf> shelves{{"left", {1, 2}}, {"right", {}}};
        void Describe(Base::Fields& f) { FIELDS(f, isOpen, shelves); }
    };
    EXPECT_EQ(ObjectTreeView::ObjectToFieldsTree(Room()), R"(    isOpen: True
    shelves: 
        [
            {
                name: left
                books:  [1 , 2 ]
            },
            {
                name: right
                books:  [ ]
            },
        ]
)");
}
