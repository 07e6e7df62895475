#include "spare/puzzle/diagnostics/AssemblyChecker.h"

#include "puzzle/board/Board.h"
#include "puzzle/data/LevelData.h"

#include <gmock/gmock.h>

struct Stray {};

namespace Puzzle {

TEST(AssemblyChecker, FindsTypesOutsideTheNamespacesOfTheirLibrary) {
    const AssemblyChecker::Type types[] = {typeid(Board), typeid(LevelData), typeid(Stray), typeid(std::vector<Stray>),
                                           typeid(Base::Vector2)};
    const std::string own[] = {"Puzzle$", "Puzzle::AbstractData$"};
    EXPECT_THAT(AssemblyChecker::CheckNamespaces(types, own), testing::ElementsAre("Stray", "Base::Vector2"));
    const std::string any[] = {".*"};
    EXPECT_TRUE(AssemblyChecker::CheckNamespaces(types, any).empty());
}

} // namespace Puzzle
