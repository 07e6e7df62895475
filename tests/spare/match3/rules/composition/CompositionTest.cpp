/*
 * Checks that RegisterTypes makes the types used by levels known to an AOTGuard. The guard reports
 * unknown types through OnFail, and the test counts those reports before and after the
 * registration.
 */
#include "match3/rules/elements/Color.h"
#include "puzzle/data/MetaData.h"
#include "puzzle/geometry/CellPosition.h"
#include "spare/match3/rules/composition/CoreExtensionAOTRegister.h"
#include "spare/serializer/AOTGuard.h"

#include <gtest/gtest.h>

namespace Puzzle::Match3 {
namespace {

TEST(CompositionTest, RegistersTheTypesOfLevels) {
    using OrderedSerializer::ExtensionType;
    using enum ExtensionType::Kind;
    OrderedSerializer::AOTGuard guard;
    guard.IsActive = true;
    guard.RegisterDefaultTypes();
    int failures = 0;
    const auto counting = guard.OnFail.Subscribe([&](auto&) { ++failures; });
    // This check has to fail: it proves that the guard is working and that the default types do
    // not include this list.
    guard.CheckType(ExtensionType::Of<CellOffset>(List));
    EXPECT_EQ(failures, 1);
    RegisterTypes(guard);
    guard.CheckType(ExtensionType::Of<CellOffset>(List));
    guard.CheckType(ExtensionType::Of<Color>(DataStruct));
    guard.CheckType(ExtensionType::Of<std::string, std::shared_ptr<IMetaDataItem>>(Dictionary));
    // A count that is still 1 means that none of the three checks after RegisterTypes failed.
    EXPECT_EQ(failures, 1);
}

} // namespace
} // namespace Puzzle::Match3
