#include "spare/puzzle/features/FeatureAnalyzer.h"

#include "base/ClassName.h"
#include "puzzle/features/Feature.h"
#include "serializer/DataClasses.h"

namespace Puzzle {

AnalyzeReport AnalyzeFeature(const OrderedSerializer::ClassInfo& type) {
    AnalyzeReport report;
    const std::string name = Base::ClassName(type.type);
    if (!type.make) {
        report.Error(name + " has no default constructor (public or nonpublic)");
        return report;
    }
    const auto object = type.make();
    const auto* feature = dynamic_cast<const Feature*>(object.get());
    if (!feature) {
        report.Error("Wrong type '" + name + "'. Expected to be IFeature implementation");
        return report;
    }
    if (type.guid.empty()) report.Error("No GuidAttribute on type '" + name + "'");
    feature->CheckForErrors(report);
    report.Info = {feature->Id(), type.guid, feature->Version()};
    return report;
}

} // namespace Puzzle
