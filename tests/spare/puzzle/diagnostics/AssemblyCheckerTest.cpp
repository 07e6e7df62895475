#include "spare/puzzle/diagnostics/AssemblyChecker.h"

#include "base/Math.h"
#include "puzzle/board/Board.h"
#include "puzzle/data/LevelData.h"

#include <gmock/gmock.h>

struct Stray {};

namespace Puzzle {

TEST(AssemblyChecker, FindsTypesOutsideTheNamespacesOfTheirLibrary) {
    const std::vector<AssemblyChecker::Type> types{typeid(Board), typeid(LevelData), typeid(Stray),
                                                   typeid(std::vector<Stray>), typeid(Base::Vector2)};
    EXPECT_THAT(AssemblyChecker::CheckNamespaces(types, {"Puzzle$", "Puzzle::AbstractData$"}),
                testing::ElementsAre("Stray", "Base::Vector2"));
    EXPECT_TRUE(AssemblyChecker::CheckNamespaces(types, {".*"}).empty());
}

} // namespace Puzzle
