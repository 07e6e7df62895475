#pragma once

#include "puzzle/diagnostics/ProblemList.h"
#include "puzzle/features/Feature.h"

#include <concepts>
#include <optional>
#include <type_traits>

namespace Puzzle {

struct FeatureInfo {
    FeatureId Id;
    std::string_view Guid;
    std::uint8_t BinaryVersion;
};

struct AnalyzeReport : ProblemList {
    std::optional<FeatureInfo> Info;
};

AnalyzeReport AnalyzeFeature(const OrderedSerializer::ClassInfo& type, bool isFeature, bool isAbstract);

/// Reports everything that prevents a feature class from being stored with the rules.
template <class T>
AnalyzeReport AnalyzeFeature() {
    return AnalyzeFeature(OrderedSerializer::classInfo<T>, std::derived_from<T, Feature>, std::is_abstract_v<T>);
}

} // namespace Puzzle
