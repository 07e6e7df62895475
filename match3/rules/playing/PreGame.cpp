/*
 * Queues bonus pieces for the board, holds back input during the opening animation and runs
 * functions scheduled for the start of a level. Commands only fill queues here. The two start
 * items begin in ProcessOnGameStart and must call onProcessEnd when done: the animation does so
 * from a later Tick, PregameInitialize before it returns.
 */
#include "match3/rules/playing/PreGame.h"

#include "match3/rules/pieces/Bomb.h"
#include "match3/rules/pieces/ColorLightning.h"
#include "match3/rules/pieces/Rocket.h"
#include "match3/rules/pieces/Seeker.h"
#include "match3/rules/playing/UserInputLock.h"
#include "match3/rules/spawning/Issuance.h"
#include "puzzle/game/StateDigest.h"

#include <algorithm>

namespace Puzzle::Match3 {

std::shared_ptr<ICellObjectData> MakeBonusPiece(Game& game, StartBoosterType type) {
    switch (type) {
    case StartBoosterType::Rocket: return std::make_shared<ColorlessRocketCellObjectData>(game.GetRandom() % 2);
    case StartBoosterType::Bomb: return std::make_shared<ColorlessBombCellObjectData>();
    case StartBoosterType::Seeker: return std::make_shared<ColorlessSeekerCellObjectData>();
    case StartBoosterType::ColorBall: return std::make_shared<ColorLightningCellObjectData>();
    }
    return nullptr;
}

void PreBoostersBoardComponent::QueuePiece(StartBoosterType type) {
    using enum StartBoosterType;
    constexpr StartBoosterType order[] = {Rocket, Bomb, Seeker, ColorBall}; // in which the pieces appear
    auto* issuance = Owner()->GetComponent<ICellObjectIssuanceBoardComponent>();
    auto piece = issuance ? MakeBonusPiece(game, type) : nullptr;
    // The index in `order` is passed along with the piece: 0 for a rocket, 3 for a color ball.
    // Unknown types gave a null piece and never get here.
    if (piece)
        issuance->PutIssuance({static_cast<int>(std::ranges::find(order, type) - std::begin(order)), std::move(piece)});
}

void PreBoostersBoardComponent::Process(const ICommand& command) {
    if (const auto* startBooster = dynamic_cast<const PreBoosterCommand*>(&command))
        QueuePiece(startBooster->BoosterType);
    else if (const auto* bonus = dynamic_cast<const InGameBonusCommand*>(&command))
        QueuePiece(static_cast<StartBoosterType>(bonus->BonusType)); // both enums have the same numbers
}

void IPreGameAnimationBoardComponent::ProcessOnGameStart(std::function<void()> onProcessEnd) {
    onEnd = std::move(onProcessEnd);
    Owner()->GetComponent<IUserInputLockBoardComponent>()->TryAddLock(inputLock);
    AnimationStarted.Raise();
    Wake();
}

void IPreGameAnimationBoardComponent::Tick(DeltaTime dt) {
    if (!onEnd) return Rest();
    time += dt;
    // The time must exceed the limit: with 2000 ms and ticks of 100 ms, the 21st tick ends the
    // animation.
    if (time <= feature.ReleaseTime.Value()) return;
    inputLock->Release();
    AnimationEnded.Raise();
    // `onEnd` is cleared before the call, so the next Tick rests unless the callback has started
    // something new.
    std::exchange(onEnd, nullptr)();
}

void IPreGameAnimationBoardComponent::AddState(StateDigest& digest) const { digest.Add(time.Milliseconds()); }

void PregameInitialize::Process(const ICommand& command) {
    const auto* schedule = dynamic_cast<const PregameInitializeScheduleCommand*>(&command);
    // Empty functions are dropped, because calling one would throw at the start of the level.
    if (schedule && schedule->Process) functions.push_back(schedule->Process);
}

void PregameInitialize::ProcessOnGameStart(std::function<void()> onProcessEnd) {
    // The list is emptied first, so a function that schedules another one doesn't change the list
    // being walked.
    for (const auto& function : std::exchange(functions, {})) function();
    onProcessEnd();
}

} // namespace Puzzle::Match3
