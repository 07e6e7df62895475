/*
 * Connects a level's rules with the player's data from the host, the switches of the settings and
 * the gestures on the board. Host values are read through IBrixMetaGame and packed into commands,
 * which go to the game controller or back to the caller. Gestures take a similar path: they become
 * commands for a callback. Nothing is stored here, but the handlers of FollowSwitches() and
 * ForwardMoves() keep references to the feedback and the service, so these objects must outlive
 * the subscriptions.
 */
#include "match3/screen/session/SessionParts.h"

#include "base/Find.h"
#include "match3/rules/blockers/GrassAndFlower.h"
#include "match3/rules/board/Chip.h"
#include "match3/rules/events/Announcements.h"
#include "match3/rules/events/EventNotification.h"
#include "match3/rules/events/Vantorre.h"
#include "match3/rules/events/WinStreak.h"
#include "match3/rules/mechanisms/Pots.h"
#include "match3/rules/objectives/ColorCounter.h"
#include "match3/rules/objectives/LevelSettings.h"
#include "match3/rules/pieces/Seeker.h"
#include "match3/rules/playing/Commands.h"
#include "match3/rules/playing/GameCommands.h"
#include "match3/rules/playing/PreGame.h"
#include "match3/rules/spawning/GlobalEmitConfigure.h"
#include "match3/screen/goals/GoalsView.h"
#include "match3/screen/session/LevelReports.h"
#include "match3/screen/session/Match3Service.h"
#include "match3/screen/touch/GameplaySessionUserInput.h"
#include "match3/screen/windows/Match3GameUI.h"
#include "match3/session/BrixMetaGame.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/board/GameView.h"
#include "match3/view/board/ViewFactory.h"
#include "match3/view/feedback/LevelFeedback.h"
#include "puzzle/game/Game.h"

#include <stdexcept>

namespace Puzzle::Match3 {

std::map<std::string, bool> GetCustomCameraSettings(const Board& board) {
    bool hasPlants = false;
    // One plant anywhere is enough. The entry is also returned when there is none, with the value
    // false.
    for (const Cell& cell : board.AllCells())
        for (const ICellObject* object : cell.Objects()) {
            const std::string& kind = object->TypeId().Id;
            hasPlants |= kind == GrassCellObjectData::Name || kind == BasketWithIvyCellObjectData::Name;
        }
    return {{"VectorFields", hasPlants}}; // wind that moves the plants
}

SetMetaGameDataCommand MakeMetaGameDataCommand(const IBrixMetaGame& host, const Board& board) {
    SetMetaGameDataCommand command;
    command.Money = host.Money();
    command.Energy = host.Energy();
    // The reward depends on the difficulty of the board, so the board must be loaded before this
    // is called.
    command.CurrentLevelReward = host.GetCurrentLevelCompletionReward(static_cast<int>(DifficultyOf(board)));
    // A type that the player does not own gets an entry as well, with the number that the host
    // reports.
    for (const InGameBoosterType type : AllInGameBoosters) command.Boosters[type] = host.GetInGameBoosterNumber(type);
    return command;
}

static std::string BonusPieceOf(StartBoosterType booster) {
    switch (booster) {
    case StartBoosterType::Bomb: return "ColorlessBomb";
    case StartBoosterType::Seeker: return "ColorlessSeeker";
    case StartBoosterType::Rocket: return "ColorlessRocket";
    case StartBoosterType::ColorBall: return "ColorLightning";
    }
    // Reached when the host delivers a number that is no enumerator. Without a default case,
    // compilers can warn when a new booster lacks its piece.
    throw std::invalid_argument("No entityTypeId logic for winStreakBooster=" +
                                std::to_string(static_cast<int>(booster)));
}

void PrewarmWinStreakBoosters(const IBrixMetaGame& host, ViewFactory& views) {
    Base::OrderedMap<EntityTypeId, int> counts;
    for (const StartBoosterType booster : host.GetWinStreakBoosters()) {
        // Equal boosters add up. Two bombs and a rocket ask for two ColorlessBomb views, one
        // ColorlessRocket and three EventNotification views.
        ++counts[{EntityType::CellObject, BonusPieceOf(booster)}];
        ++counts[{EntityType::CellObject, "EventNotification"}];
    }
    views.SetupPrebuild(counts);
}

/// Raises the chance of one colour for players who have often lost the level, or who start with fewer moves than
/// others.
static void MakeEasier(IGameController& level, const Game& game, const IBrixMetaGame& host, LevelReports& reports) {
    const auto* settings = FindLevelSettings(game.Board());
    // Levels without settings, or with a factor below 1, keep their normal odds.
    if (!settings || settings->SimplifyFactor() < 1) return;
    // A factor of exactly 1 takes effect only together with a loss limit of at least 1.
    if (settings->NumberLoseForSimplify() < 1 && settings->SimplifyFactor() == 1) return;
    // The comparison is strict: with a limit of 3, the third attempt does not count as often, but
    // the fourth does.
    const bool hasLostOften = settings->NumberLoseForSimplify() < host.LevelAttempts();
    // Fewer losses still qualify if the additional moves are below the reduced ones: 0 against 2
    // goes on, 2 against 2 returns.
    if (!hasLostOften && host.GetAdditionalMovesOnStart() >= host.GetReducedMovesOnStart()) return;
    const auto command = std::make_shared<IncrementFirstObjectChanceCommand>();
    // The filter lists a chip of each allowed colour; no colour is picked here.
    for (const Color color : AllowedColors(game))
        command->Filter.push_back(std::make_shared<ChipCellObjectData>(color));
    command->Increment = Fixed(settings->SimplifyFactor(), 100);
    level.Action(command);
    // Comes after all early returns, so the reports mark just those levels for which the command
    // was sent.
    reports.MarkAsSimplified();
}

void SendStartConditions(IGameController& level, const Game& game, const IBrixMetaGame& host, LevelReports& reports) {
    // Wraps a command of any type in a shared pointer to that same type, so the calls below can
    // pass plain values.
    const auto send = [&level](auto command) { level.Action(std::make_shared<decltype(command)>(std::move(command))); };
    // The rules get one command per piece, not a number: a count of 2 sends the same booster
    // twice.
    for (auto& [booster, count] : host.GetStartBoosterActivity())
        for (int i = 0; i < count; ++i) send(PreBoosterCommand(booster));
    MakeEasier(level, game, host, reports);
    // Fetched once and used twice: the objects are registered for the event here and excluded from
    // the tickets below.
    const auto eventObjects = host.GetEventObjects();
    for (auto& object : eventObjects) {
        // Seekers are counted when they are created, the other event objects when they are
        // destroyed.
        const bool countsNewOnes = object->TypeId() == ColorlessSeekerCellObjectData::Name;
        send(RegisterEventNotificationObjectCommand(
            countsNewOnes ? EventNotificationType::Created : EventNotificationType::Destroyed, object));
    }
    send(WinStreakCommand(host.GetWinStreakLevel(), host.GetWinStreakBoosters()));
    send(PvpEventInitCommand(host.IsPvpEvent()));
    VantorreInitCommand tickets;
    // The command is sent even when the event is off, so the rules receive an explicit false.
    tickets.IsActive = host.IsEnableVantorre();
    tickets.PercentForSpawnTicket = 10;
    tickets.MinTicketInStart = 5;
    tickets.IgnoreCellObjects = eventObjects;
    send(std::move(tickets));
    send(PersonalRewardInitCommand(host.GetAdditionalMovesOnStart(), host.GetReducedMovesOnStart()));
}

// The handlers refer to `feedback` itself, not to a copy. `events` must therefore be disconnected
// before `feedback` is destroyed. Damping is passed on apart from the music switch, so the end of
// damping does not itself turn the music on.
void FollowSwitches(Match3GameUI& ui, LevelFeedback& feedback, Base::Connections& events) {
    events += ui.MusicToggled.Subscribe([&](bool isOn) { feedback.SetMusicOn(isOn); });
    events += ui.SFXToggled.Subscribe([&](bool isOn) { feedback.SetEffectsOn(isOn); });
    events += ui.HapticToggled.Subscribe([&](bool isOn) { feedback.SetVibrationOn(isOn); });
    events += ui.MusicDamped.Subscribe([&](bool isDamped) { feedback.SetMusicDamped(isDamped); });
}

void ForwardMoves(Match3Service& service, std::function<void(std::shared_ptr<const ICommand>)> play) {
    UserInputBroker& input = service.userInput.Broker;
    // The lock is tested at each gesture, not at registration. A gesture made during a lock is
    // dropped and not played later. Each handler below holds its own copy of this function and
    // thus of `play`.
    const auto send = [&service, play = std::move(play)](auto command) {
        if (!service.viewContext.InputLock.IsLocked()) play(std::make_shared<decltype(command)>(std::move(command)));
    };
    // Taps and drags with another button alone produce no command, which leaves them to other
    // handlers.
    const auto hasMainButton = [](const HeldKeys& keys) { return Base::Contains(keys, Engine::Key::Mouse0); };
    // All handlers return true: others may have the input, too.
    input.Tap.Register(0, [=](CellPosition cell, const HeldKeys& keys) {
        if (hasMainButton(keys)) send(TapCommand(cell));
        return true;
    });
    input.Drag.Register(0, [=](CellPosition cell, const HeldKeys& keys) {
        if (hasMainButton(keys)) send(DragCommand(cell));
        return true;
    });
    input.Swipe.Register(0, [=](CellPosition from, CellPosition to, Base::Vector2 offset, const HeldKeys&) {
        // Both cells and the offset are passed on unchecked: a swipe may start outside the board,
        // so the receiver has to cope with such cells.
        send(SwipeCommand(from, to, {offset.x, offset.y}));
        return true;
    });
}

void RevealReward(const Match3Service& service) {
    // Without a GoalsView on the board, nothing happens.
    if (auto* goals = service.gameView.Board().GetBoardComponent<GoalsView>()) goals->RevealReward();
}

} // namespace Puzzle::Match3
