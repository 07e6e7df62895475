/*
 * Implements the marble game. Rain builds marbles in the top row, Fall moves each one down until
 * it rests, and Pop removes a piece and wakes the marbles above it. All random numbers come from
 * the game, so the order in which they are drawn is part of its outcome.
 */
#include "tests/puzzle/game/Marbles.h"

#include "puzzle/data/LevelDataClasses.h"
#include "puzzle/game/StateDigest.h"
#include "serializer/DataClasses.h"

namespace Marbles {

void Fall::Tick(DeltaTime dt) {
    Cell* below = Owner()->Owner()->Under();
    if (!below || !below->CanAttach(*Owner())) return Rest();
    sinceLastStep += dt;
    if (sinceLastStep.Milliseconds() < feature.StepTime.Value()) return;
    // Starts again from zero, so a marble falls at most one cell per tick. With steps of 50 ms and
    // ticks of 20 ms it moves every 60 ms.
    sinceLastStep = {};
    below->Attach(*Owner());
}

// This time isn't part of FallData, so it is added here for the hash to show a difference in it.
void Fall::AddState(StateDigest& digest) const { digest.Add(sinceLastStep.Milliseconds()); }

void Rain::Tick(DeltaTime) {
    if (Data().marblesLeft <= 0) return Rest();
    Cell* const cloud = Owner()->GetCell(CellPosition{game.GetRandom(0, Owner()->Width()), Owner()->Height() - 1});
    if (!cloud) return Rest();
    Cell& cell = *cloud;
    // CanAttach needs a finished object, so the marble is built first and has to be released if
    // the cell is taken. It then still counts as left.
    ICellObject* marble = game.Factory().Build(MarbleData(game.GetRandom(0, 5)));
    if (cell.CanAttach(*marble)) {
        --Data().marblesLeft;
        cell.Attach(*marble);
    } else {
        marble->Release();
        Pop(*Owner()->GetCell(CellPosition{cell.Position().X, game.GetRandom(0, Owner()->Height())}));
    }
}

void PopCommand::Execute(Game& game) const {
    if (auto* cell = game.Board().GetCell(position)) Pop(*cell);
}

void Pop(Cell& cell) {
    if (ICellObject* top = cell.FindTopObject()) top->Die();
    // Wakes the whole column, since each marble in it may be resting on the one below.
    for (int y = cell.Position().Y + 1; y < cell.Owner().Height(); ++y)
        if (Fall* fall = cell.Owner().GetCell(CellPosition{cell.Position().X, y})->FindObjectComponent<Fall>())
            fall->Wake();
}

std::shared_ptr<GameRules> MakeRules(int stepTime) {
    auto rules = std::make_shared<GameRules>();
    rules->Add<TintFeature>();
    rules->Add<FallFeature>().StepTime = stepTime;
    rules->Add<MarbleFeature>();
    rules->Add<RainFeature>();
    rules->Add<CommandFeature<PopCommand>>();
    return rules;
}

std::shared_ptr<LevelData> MakeLevel(int width, int height, int marbles) {
    auto level = std::make_shared<LevelData>();
    level->GameData = std::make_shared<GameData>();
    level->GameData->GenerateSeed = false;
    // A fixed seed makes games of this level repeatable unless the caller passes another.
    level->GameData->SeedsList = {7};
    level->GameData->BoardData = std::make_shared<BoardData>(width, height);
    auto rain = std::make_shared<RainData>();
    rain->marblesLeft = marbles;
    level->GameData->BoardData->BoardComponents = {rain};
    return level;
}

void AddDataClasses(OrderedSerializer::DataClasses& classes) {
    AddLevelDataClasses(classes);
    AddCommands<PopCommand>(classes);
    classes.Add<GameRules, TintData, TintFeature, FallData, FallFeature, MarbleData, MarbleFeature, RainData,
                RainFeature>();
}

} // namespace Marbles
