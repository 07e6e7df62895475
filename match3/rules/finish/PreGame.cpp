/*
 * Turns booster commands into pieces for the level and keeps the input locked while the opening
 * animation runs. Both kinds of command end in Bring(), which hands the matching piece to the
 * board's issuance component. The animation gets a callback at its start; Tick() adds up the time
 * and calls it at the end.
 */
#include "match3/rules/finish/PreGame.h"

#include "match3/rules/pieces/Bomb.h"
#include "match3/rules/pieces/ColorLightning.h"
#include "match3/rules/pieces/Rocket.h"
#include "match3/rules/pieces/Seeker.h"
#include "match3/rules/playing/UserInputLock.h"
#include "match3/rules/spawning/Issuance.h"
#include "puzzle/game/StateDigest.h"

namespace Puzzle::Match3 {

void PreBoostersBoardComponent::Bring(InGameBonusType type) {
    auto* issuance = Owner()->GetComponent<ICellObjectIssuanceBoardComponent>();
    // On a board without an issuance component, the booster is ignored.
    if (!issuance) return;
    switch (type) {
    case InGameBonusType::Rocket:
        return issuance->PutIssuance({0, std::make_shared<ColorlessRocketCellObjectData>(game.GetRandom() % 2)});
    case InGameBonusType::Bomb: return issuance->PutIssuance({1, std::make_shared<ColorlessBombCellObjectData>()});
    case InGameBonusType::Seeker: return issuance->PutIssuance({2, std::make_shared<ColorlessSeekerCellObjectData>()});
    case InGameBonusType::ColorBall:
        return issuance->PutIssuance({3, std::make_shared<ColorLightningCellObjectData>()});
    }
}

void PreBoostersBoardComponentFeature::Process(Game& game, const ICommand& command) const {
    auto& boosters = *game.Board().GetComponent<PreBoostersBoardComponent>();
    if (const auto* brought = dynamic_cast<const PreBoosterCommand*>(&command))
        boosters.Bring(static_cast<InGameBonusType>(brought->BoosterType)); // they have the same numbers
    else if (const auto* bought = dynamic_cast<const InGameBonusCommand*>(&command))
        boosters.Bring(bought->BonusType);
}

void IPreGameAnimationBoardComponent::ProcessOnGameStart(std::function<void()> onProcessEnd) {
    // The callback must not be empty: Tick() takes an empty one as a sign that no animation is
    // running, and would rest without releasing the lock.
    onEnd = std::move(onProcessEnd);
    Owner()->GetComponent<IUserInputLockBoardComponent>()->TryAddLock(inputLock);
    AnimationStarted.Raise();
    Wake();
}

void IPreGameAnimationBoardComponent::Tick(DeltaTime dt) {
    if (!onEnd) return Rest();
    time += dt;
    if (time <= feature.ReleaseTime.Value()) return;
    inputLock->Release();
    AnimationEnded.Raise();
    // The member is emptied before the call, so the callback runs once and the next tick goes to
    // rest.
    std::exchange(onEnd, nullptr)();
}

void IPreGameAnimationBoardComponent::AddState(StateDigest& digest) const { digest.Add(time.Milliseconds()); }

} // namespace Puzzle::Match3
