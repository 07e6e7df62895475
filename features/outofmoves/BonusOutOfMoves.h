#pragma once

#include "features/GameFeature.h"

namespace Dodi {

/// Additional moves for players who buy some when they have run out.
struct BonusOutOfMovesInfo {
    std::string SegmentId; // segment of the bank
    bool IsAvailable = false;
    /// First level, and first number of failures at it, with additional moves.
    std::int32_t LevelAvailability = 0, AttemptsAvailability = 0;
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

    std::int32_t Attempt = 0, Level = 0; // Attempt: failures at this Level
    std::string Segment;
    std::optional<BonusOutOfMovesInfo> Info; // config at the first try of this level
    std::int32_t AdditionalMovesBought = 0, AdditionalMovesSawn = 0;
    /// Moves were offered to a player without any, who has neither played on nor left yet.
    bool IsFreeIncreasingAvailable = false;

    void Describe(Base::Fields& f) override;
};

/// Gives players more moves for their coins, the more often they have failed the level.
class BonusOutOfMovesFeatureController final : public GameFeature<ABBonusOutOfMovesConfig, BonusOutOfMovesStorage>,
                                               public IAdditionalMovesAfterHandler {
public:
    BonusOutOfMovesFeatureController(MainManager& game, const ABBonusOutOfMovesConfig& config)
        : GameFeature("BonusOutOfMovesFeatureController", game, config) {}

    int GetAdditionalMoves() const override;
    void MarkAdditionalMovesBoughtState() override;

    std::vector<DeveloperCommand> DeveloperCommands() override;
    /// Pretends that the player has failed this level so often.
    void Cheat_ChangeAttempts(int attempts);

protected:
    void Resume() override;
    void Begin() override;
    void End() override;

private:
    void LevelStarted();
    void OnOfferLeft();
    void CountFailure();
    void ResetSave() const;

    Base::Connections events;
};

} // namespace Dodi
