#pragma once

#include "puzzle/diagnostics/ProblemList.h"
#include "puzzle/features/FeatureId.h"

#include <optional>

namespace OrderedSerializer {
struct ClassInfo;
}

namespace Puzzle {

struct FeatureInfo {
    FeatureId Id;
    std::string_view Guid;
    std::uint8_t BinaryVersion;
};

struct AnalyzeReport : ProblemList {
    std::optional<FeatureInfo> Info;
};

/// Tells the developer of a feature class what keeps it from being stored with the rules.
AnalyzeReport AnalyzeFeature(const OrderedSerializer::ClassInfo& type);

} // namespace Puzzle
