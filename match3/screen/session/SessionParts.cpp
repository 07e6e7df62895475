#include "match3/screen/session/SessionParts.h"

#include "match3/rules/blockers/GrassAndFlower.h"
#include "match3/rules/mechanisms/Pots.h"
#include "match3/rules/objectives/LevelSettings.h"
#include "match3/rules/playing/Commands.h"
#include "match3/rules/playing/GameCommands.h"
#include "match3/screen/session/Match3Service.h"
#include "match3/screen/windows/Match3GameUI.h"
#include "match3/session/BrixMetaGame.h"
#include "match3/view/feedback/LevelFeedback.h"
#include "puzzle/board/Board.h"

#include <algorithm>

namespace Puzzle::Match3 {

std::map<std::string, bool> GetCustomCameraSettings(const Board& board) {
    bool hasPlants = false;
    for (const Cell& cell : board.AllCells())
        for (const ICellObject* object : cell.Objects()) {
            const std::string& kind = object->TypeId().Id;
            hasPlants |= kind == GrassCellObjectData::Name || kind == BasketWithIvyCellObjectData::Name;
        }
    return {{"VectorFields", hasPlants}}; // plants move in the wind
}

SetMetaGameDataCommand MeansOf(const IBrixMetaGame& host, const Board& board) {
    SetMetaGameDataCommand means;
    means.Money = host.Money();
    means.Energy = host.Energy();
    means.CurrentLevelReward = host.GetCurrentLevelCompletionReward(static_cast<int>(DifficultyOf(board)));
    for (const InGameBoosterType type : AllInGameBoosters) means.Boosters[type] = host.GetInGameBoosterNumber(type);
    return means;
}

void FollowSwitches(Match3GameUI& ui, LevelFeedback& feedback, Base::Connections& events) {
    events += ui.MusicToggled.Subscribe([&](bool isOn) { feedback.SetMusicOn(isOn); });
    events += ui.SFXToggled.Subscribe([&](bool isOn) { feedback.SetEffectsOn(isOn); });
    events += ui.HapticToggled.Subscribe([&](bool isOn) { feedback.SetVibrationOn(isOn); });
    events += ui.MusicDamped.Subscribe([&](bool isDamped) { feedback.SetMusicDamped(isDamped); });
}

void ForwardMoves(Match3Service& service, std::function<void(std::shared_ptr<const ICommand>)> play) {
    UserInputBroker& input = service.userInput.Broker;
    const auto send = [&service, play = std::move(play)](auto command) {
        if (!service.viewContext.InputLock.IsLocked()) play(std::make_shared<decltype(command)>(std::move(command)));
        return true;
    };
    const auto isMain = [](const HeldKeys& keys) { return std::ranges::find(keys, Engine::Key::Mouse0) != keys.end(); };
    input.Tap.Register(0,
                       [=](CellPosition cell, const HeldKeys& keys) { return !isMain(keys) || send(TapCommand(cell)); });
    input.Drag.Register(
        0, [=](CellPosition cell, const HeldKeys& keys) { return !isMain(keys) || send(DragCommand(cell)); });
    input.Swipe.Register(0, [=](CellPosition from, CellPosition to, Base::Vector2 offset, const HeldKeys&) {
        return send(SwipeCommand(from, to, {offset.x, offset.y}));
    });
}

} // namespace Puzzle::Match3
