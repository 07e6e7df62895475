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

/// The editor's form for an element that takes what it makes from one of the presets of the level.
std::shared_ptr<AbstractData::IValue> PresetChoice(const IGlobalEmitConfigureBoardComponent& configuration,
                                                   std::string element, std::string_view presetId);

/// Null when none is chosen.
const IEmitPreset* ChosenPreset(const IGlobalEmitConfigureBoardComponent& configuration,
                                const std::shared_ptr<AbstractData::IValue>& choice);

} // namespace Puzzle::Match3
