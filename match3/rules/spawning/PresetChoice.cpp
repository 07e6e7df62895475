/*
 * Translates between a preset's id and the entry selected in an editor form. The form stores only
 * a position in Presets(), so the list must keep its order between building the form and reading
 * it.
 */
#include "match3/rules/spawning/PresetChoice.h"

#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "puzzle/editor/EditorValues.h"

#include <numeric>

namespace Puzzle::Match3 {

using namespace AbstractData;

namespace {

constexpr const char* Selected = "SelectedPreset";

} // namespace

std::shared_ptr<IValue> PresetChoice(const IGlobalEmitConfigureBoardComponent& configuration, std::string element,
                                     std::string_view presetId) {
    const auto& presets = configuration.Presets();
    std::vector<int> numbers(presets.size());
    // Designers see numbers from 1, while cases count from 0: with three presets the form offers
    // 1, 2 and 3, and choosing 3 gives case 2.
    std::iota(numbers.begin(), numbers.end(), 1);
    const auto type = std::make_shared<StructType>(std::move(element), "Номер пресета");
    type->AddField(Selected, "Пресет", std::make_shared<IntEnumType>("Presets", std::move(numbers)));
    auto choice = type->New();
    for (std::size_t i = 0; i < presets.size(); ++i)
        if (presets[i]->Id == presetId)
            As<IntEnumValue>(choice->GetField(Selected))->SetCurrentCase(static_cast<int>(i));
    return choice;
}

const IEmitPreset* ChosenPreset(const IGlobalEmitConfigureBoardComponent& configuration,
                                const std::shared_ptr<IValue>& choice) {
    const auto record = As<StructValue>(choice);
    // A choice that is not a record gives -1, which ends as null below.
    const int index = record ? As<IntEnumValue>(record->GetField(Selected))->CurrentCase() : -1;
    const auto& presets = configuration.Presets();
    // The upper bound also covers a list that has become shorter since the choice.
    return index >= 0 && index < static_cast<int>(presets.size()) ? presets[static_cast<std::size_t>(index)].get()
                                                                  : nullptr;
}

} // namespace Puzzle::Match3
