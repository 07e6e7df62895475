#pragma once

#include "match3/rules/boosters/InGameBoosters.h"
#include "match3/rules/matching/MatchPatterns.h"
#include "match3/rules/matching/ReshuffleUtils.h"
#include "puzzle/values/ValueRef.h"

namespace Puzzle::Match3 {

class IGuideBoardComponent;
class IStabilityBoardComponent;
class MatchBoardComponent;

class JesterCapBoosterBoardComponentData : public BoardComponentData<JesterCapBoosterBoardComponentData> {
public:
    static constexpr std::string_view Name = "JesterCapBooster", Guid = "631B25DD-CE21-43FF-A866-9DB6D7E8B0DF";

protected:
    bool EqualsByContent(const IEntityData&) const override { return false; }
};

/// Booster that shuffles the pieces in the player's favour: it makes some matches at once, prepares moves, and puts
/// special pieces where they hit the most valuable cells. The player has to confirm first.
class IJesterCapBoosterBoardComponent : public Booster<JesterCapBoosterBoardComponentData> {
public:
    mutable Base::Signal<> Selected, Activated; // ask the player to confirm; the shuffle begins
    /// Raised when the pieces begin to move, with the new order and the duration.
    mutable Base::Signal<const PieceShuffle::Plan&, DeltaTime> Shuffled;

    IJesterCapBoosterBoardComponent(const Origin& origin, const class JesterCapBoosterBoardComponentFeature& feature)
        : Booster(origin), feature(feature) {}

    InGameBoosterType BoosterType() const override { return InGameBoosterType::Shuffle; }

    /// Called with the player's answer: shuffles, or ends the booster without using it up.
    void ActivateBooster();
    void CancelBooster() { Finish(false); }

    void Tick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

protected:
    void OnInit() override;

private:
    void Reshuffle();
    void InsertPatterns(ReshuffleUtils::Pieces& pieces, PieceShuffle::Plan& plan);
    void InsertTutorialPatterns(ReshuffleUtils::Pieces& pieces, PieceShuffle::Plan& plan);
    void MoveBonuses(ReshuffleUtils::Pieces& pieces, PieceShuffle::Plan& plan);

    const JesterCapBoosterBoardComponentFeature& feature;
    const MatchBoardComponent* match = nullptr;
    const IGuideBoardComponent* guide = nullptr;
    IStabilityBoardComponent* stability = nullptr;
    std::vector<MatchHintInfo> insertableMatches;
    std::vector<const MatchHintInfo*> hintPatterns, autoMatchPatterns;
    PieceShuffle shuffle;
    bool isActivated = false;         // from the player's confirmation until the booster is finished
    bool isTutorialInProcess = false; // a guide step was active since the last use
};

class JesterCapBoosterBoardComponentFeature
    : public BoardComponentFeature<JesterCapBoosterBoardComponentFeature, IJesterCapBoosterBoardComponent> {
public:
    static constexpr std::string_view Guid = "6C112230-4FE6-4C0C-BC37-42EDC7CA0601";
    ValueRef<Fixed> ActivationTime = Fixed(500), PreShuffleAnimationTime = Fixed(500); // whole milliseconds
    ValueRef<DeltaTime> AnimationDelay = DeltaTime(1000); // duration of the flight of the pieces
    std::vector<EntityTypeId> BonusTypes;

    // One match is inserted per `ChipsForAutoMatch` coloured pieces, and one move per `ChipsForHint` of the others, at
    // least one; both up to a maximum.
    int ChipsForAutoMatch = 10, AutoMatchesMax = 3;
    int ChipsForHint = 8, HintsMax = 4;

    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        BoardComponentFeature::Serialize(s);
        s.AddAny(ActivationTime);
    }
};

/// Sends the player's answer to the question whether to shuffle.
class ActivateJesterCapBoosterCommand : public Command<ActivateJesterCapBoosterCommand> {
public:
    static constexpr std::string_view FeatureName = "JesterCapCommand", Guid = "83D6CB18-99C1-4092-A7E4-9041CDEBE7AB",
                                      FeatureGuid = "974173F5-885E-4135-B193-A2492A3898B2";
    bool IsSuccess = false;

    explicit ActivateJesterCapBoosterCommand(bool isSuccess = false) : IsSuccess(isSuccess) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.Add(IsSuccess); }
    void Execute(Game& game) const;
};

} // namespace Puzzle::Match3
