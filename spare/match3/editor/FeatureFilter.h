#pragma once

#include "puzzle/tools/FeatureControl.h"

/// For palettes of the level editor that show only some of the tools. That of the game shows all.
namespace Puzzle::Match3 {

class IFeatureFilter {
public:
    virtual ~IFeatureFilter() = default;
    /// Whether the palette has it.
    virtual bool Filter(const FeatureControl& control) const = 0;
};

/// Only chips.
class HardcodedFeatureFilter final : public IFeatureFilter {
public:
    bool Filter(const FeatureControl& control) const override { return control.Id.FeatureId.Name == "Chip"; }
};

} // namespace Puzzle::Match3
