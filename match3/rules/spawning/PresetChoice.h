#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace Puzzle::AbstractData {
class IValue;
} // namespace Puzzle::AbstractData

namespace Puzzle::Match3 {

class IEmitPreset;
class IGlobalEmitConfigureBoardComponent;

/// Returns an editor form in which designers choose one of the level's presets for an element.
std::shared_ptr<AbstractData::IValue> PresetChoice(const IGlobalEmitConfigureBoardComponent& configuration,
                                                   std::string element, std::string_view presetId);

/// Returns the preset that was chosen in the form of PresetChoice(), or null.
const IEmitPreset* ChosenPreset(const IGlobalEmitConfigureBoardComponent& configuration,
                                const std::shared_ptr<AbstractData::IValue>& choice);

} // namespace Puzzle::Match3
