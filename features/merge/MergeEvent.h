#pragma once

#include "app/features/ControllerConfig.h"
#include "app/storage/StorageItem.h"
#include "merge/board/MergeController.h"

namespace Dodi {

/// The merge board as an event of the game.
class MergeFeatureConfig final : public RemoteConfigForControllerWithInstance<MergeFeatureConfig> {
public:
    std::string Id; // of the board that is played now
    Base::DateTime EndDate;
    std::int32_t StartEnergy = 100, MaxEnergy = 100, EnergyRestoreSeconds = 120;
    TriggerData UnlockTriggerData; // from then on the player sees that it is to come

    void Describe(Base::Fields& f) override;
};

/// What the player has on one board.
struct MergeEventSave {
    std::int32_t energy = 0, questPoints = 0;
    std::string ConfigId;
    Base::DateTime StartDate, EndDate, LastPlayDate, LastEnergyCheckTime;
    MergeGame::StartGameData Game;

    void Describe(Base::Fields& f);
};

class MergeFeatureSave final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "Merge";
    static constexpr int StorageVersion = 2;

    std::vector<MergeEventSave> Events; // the last one is that of today

    void Describe(Base::Fields& f) override { f("Events", Events); }
};

} // namespace Dodi
