#include "base/Fields.h"
#include "match3/rules/board/Chip.h"
#include "match3/rules/composition/Rules.h"
#include "match3/rules/elements/Color.h"
#include "match3/rules/movement/Gravity.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "puzzle/data/MetaData.h"
#include "puzzle/game/GameRules.h"
#include "spare/match3/rules/composition/CoreExtensionAOTRegister.h"
#include "spare/serializer/AOTGuard.h"

#include <gmock/gmock.h>

namespace Puzzle::Match3 {
namespace {

using testing::ElementsAre, testing::Contains;

TEST(CompositionTest, RegistersTheTypesOfLevels) {
    using OrderedSerializer::ExtensionType;
    using enum ExtensionType::Kind;
    OrderedSerializer::AOTGuard guard;
    guard.IsActive = true;
    guard.RegisterDefaultTypes();
    int failures = 0;
    const auto counting = guard.OnFail.Subscribe([&](auto&) { ++failures; });
    guard.CheckType(ExtensionType::Of<CellOffset>(List));
    EXPECT_EQ(failures, 1);
    RegisterTypes(guard);
    guard.CheckType(ExtensionType::Of<CellOffset>(List));
    guard.CheckType(ExtensionType::Of<Color>(DataStruct));
    guard.CheckType(ExtensionType::Of<std::string, std::shared_ptr<IMetaDataItem>>(Dictionary));
    EXPECT_EQ(failures, 1);
}

} // namespace
} // namespace Puzzle::Match3
