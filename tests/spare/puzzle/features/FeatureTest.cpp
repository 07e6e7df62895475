/*
 * Analyzes a proper feature, which gives a report without problems, and three unsuitable types,
 * whose first problem must name the reason.
 */
#include "spare/puzzle/features/FeatureAnalyzer.h"
#include "tests/puzzle/features/Kinds.h"

#include <gmock/gmock.h>

using testing::EndsWith, testing::HasSubstr, testing::StartsWith;

namespace Puzzle {
namespace {

using namespace Kinds;

TEST(FeatureAnalyzer, FindsFieldsThatCannotBeStored) {
    const auto report = AnalyzeFeature<ChipFeature>();
    EXPECT_FALSE(report.HasProblems());
    EXPECT_EQ(report.Info->Guid, ChipFeature::Guid);
    // at(0) throws if the list is empty, so a problem that was not found also fails the test.
    const auto problem = [](const AnalyzeReport& found) { return found.AllProblems().at(0).Text; };
    EXPECT_THAT(problem(AnalyzeFeature<NamelessFeature>()), HasSubstr("No GuidAttribute on type"));
    EXPECT_THAT(problem(AnalyzeFeature<Layer>()), StartsWith("Wrong type"));
    EXPECT_THAT(problem(AnalyzeFeature<Feature>()), EndsWith("expected to be non abstract class"));
}

} // namespace
} // namespace Puzzle
