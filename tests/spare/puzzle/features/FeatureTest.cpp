#include "spare/puzzle/features/FeatureAnalyzer.h"
#include "tests/puzzle/features/Kinds.h"

#include <gtest/gtest.h>

using namespace OrderedSerializer;

namespace Puzzle {
namespace {

using namespace Kinds;

TEST(FeatureAnalyzer, FindsWhatCannotBeStored) {
    const auto report = AnalyzeFeature(classInfo<ChipFeature>);
    EXPECT_FALSE(report.HasProblems());
    EXPECT_EQ(report.Info->Guid, ChipFeature::Guid);
    EXPECT_NE(AnalyzeFeature(classInfo<NamelessFeature>).AllProblems().at(0).Text.find("No GuidAttribute on type"),
              std::string::npos);
    EXPECT_TRUE(AnalyzeFeature(classInfo<Layer>).HasProblems());
}

} // namespace
} // namespace Puzzle
