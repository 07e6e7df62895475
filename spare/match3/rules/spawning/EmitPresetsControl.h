#pragma once

#include "puzzle/tools/FeatureControl.h"

namespace Puzzle::Match3 {

/// Lets the level editor show and change all spawner settings of a level.
class EmitPresetsControl final : public IGlobalActions {
public:
    static constexpr const char* UserHint = "Старые настройки пресетов";

    bool IsConfigurable() const override { return true; }
    std::shared_ptr<AbstractData::StructValue> GetConfiguration(Game& game) override;
    bool SetConfiguration(Game& game, const std::shared_ptr<AbstractData::StructValue>& value) override;
};

} // namespace Puzzle::Match3
