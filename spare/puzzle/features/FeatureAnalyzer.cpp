#include "spare/puzzle/features/FeatureAnalyzer.h"

#include "base/ClassName.h"

namespace Puzzle {

AnalyzeReport AnalyzeFeature(const OrderedSerializer::ClassInfo& type, bool isFeature, bool isAbstract) {
    AnalyzeReport report;
    const std::string name = Base::ClassName(type.type);
    if (!isFeature)
        report.Error("Wrong type '" + name + "'. Expected to be IFeature implementation");
    else if (isAbstract)
        report.Error(name + " expected to be non abstract class");
    else if (!type.make)
        report.Error(name + " has no default constructor (public or nonpublic)");
    if (report.HasProblems()) return report;

    const auto object = type.make();
    const auto& feature = dynamic_cast<const Feature&>(*object);
    if (type.guid.empty()) report.Error("No GuidAttribute on type '" + name + "'");
    feature.CheckForErrors(report);
    report.Info = {feature.Id(), type.guid, feature.Version()};
    return report;
}

} // namespace Puzzle
