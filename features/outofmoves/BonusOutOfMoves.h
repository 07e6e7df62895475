#pragma once

#include "features/GameFeature.h"

namespace Dodi {

/// How many moves come on top of those that are for sale when none is left.
struct BonusOutOfMovesInfo {
    std::string SegmentId; // of the bank
    bool IsAvailable = false;
    std::int32_t LevelAvailability = 0, AttemptsAvailability = 0; // from so many failures at the level on
    std::int32_t MovesCountPerStep = 0, MaxMovesCount = 0;

    int MovesAfter(int attempts, int level) const;
    void Describe(Base::Fields& f);
};

class ABBonusOutOfMovesConfig final : public RemoteConfigForControllerWithInstance<ABBonusOutOfMovesConfig> {
public:
    std::vector<BonusOutOfMovesInfo> bonusOutOfMovesInfos;
    BonusOutOfMovesInfo defaultBonusOutOfMovesInfo;
    void Describe(Base::Fields& f) override;
};

class BonusOutOfMovesStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "BonusOutOfMoves";
    static constexpr int StorageVersion = 1;

    std::int32_t Attempt = 0, Level = 0; // failures at this level; 0 is none
    std::string Segment;
    std::optional<BonusOutOfMovesInfo> Info; // as it was at the first try
    std::int32_t AdditionalMovesBought = 0, AdditionalMovesSawn = 0;
    bool IsFreeIncreasingAvailable = false; // offered with no moves left, and he has not played on

    void Describe(Base::Fields& f) override;
};

/// The more often the player has failed a level, the more moves he gets for his coins.
class BonusOutOfMovesFeatureController final : public GameFeature<ABBonusOutOfMovesConfig, BonusOutOfMovesStorage>,
                                               public IAdditionalMovesAfterHandler {
public:
    BonusOutOfMovesFeatureController(MainManager& game, const ABBonusOutOfMovesConfig& config)
        : GameFeature("BonusOutOfMovesFeatureController", game, config) {}

    int GetAdditionalMoves() const override;
    void MarkAdditionalMovesBoughtState() override;

    std::vector<DeveloperCommand> DeveloperCommands() override;
    /// So often he has failed this level.
    void Cheat_ChangeAttempts(int attempts);

protected:
    void Resume() override;
    void Begin() override;
    void End() override;

private:
    void LevelStarted();
    void LeftOffer();
    void Failed();
    void Forget() const;

    Base::Connections events;
};

} // namespace Dodi
