#pragma once

#include "puzzle/tools/FeatureControl.h"

// Filters for tool palettes of the level editor. The game's palette shows all tools.
namespace Puzzle::Match3 {

class IFeatureFilter {
public:
    virtual ~IFeatureFilter() = default;
    /// Returns whether the palette shows the tool.
    virtual bool Filter(const FeatureControl& control) const = 0;
};

/// Shows only the tools for ordinary pieces.
class HardcodedFeatureFilter final : public IFeatureFilter {
public:
    bool Filter(const FeatureControl& control) const override { return control.Id.FeatureId.Name == "Chip"; }
};

} // namespace Puzzle::Match3
