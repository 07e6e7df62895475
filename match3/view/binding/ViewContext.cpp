/*
 * Keeps the settings of the template and the services of the current level in one place for all
 * views. Init() swaps the services at the start of a level and empties both lookups, so custom
 * objects and items must be added again after it. Services are held as plain pointers and must
 * outlive their use here.
 */
#include "match3/view/binding/ViewContext.h"

#include "engine/scene/SceneObject.h"
#include "match3/view/animation/DefaultAnimations.h"
#include "match3/view/board/Inaction.h"
#include "match3/view/feedback/Feedback.h"
#include "match3/view/pool/EffectAwaiter.h"
#include "puzzle/board/Board.h"

#include <algorithm>
#include <cmath>

namespace Puzzle::Match3 {

ViewContext::ViewContext() : Animations(std::make_shared<DefaultAnimations>()) {}

void ViewContext::Play(std::string_view moment) const {
    if (auto* feedback = GetCustomObject<IFeedback>()) feedback->Play(moment);
}

void ViewContext::Describe(Base::Fields& f) {
    f("showCellLock", ShowCellLock);
    f("cellObjectScale", CellObjectScale);
    f("shakeWeightFactor", ShakeWeightFactor);
    f("emitterOffset", EmitterOffset);
    f("backgroundOffset", BackgroundOffset);
    f("cellOffset", CellOffset);
    f("minCoreDeltaTimeMs", MinCoreDeltaTimeMs);
    f("maxCoreDeltaTimeMs", MaxCoreDeltaTimeMs);
    f("maxLogicFramesPerEngineFrame", MaxLogicFramesPerEngineFrame);
    f("highlightUserActionCount", HighlightUserActionCount);
    f("moveSpawnVfx", MoveSpawnVfx);
    f("shaderBuilder", ShaderBuilder);
    f("shaderBuilderTimeout", ShaderBuilderTimeout);
    f("isEnabledCustomChipAnimation", IsEnabledCustomChipAnimation);
    f("animations", Animations);
    f("hasPatternIcons", HasPatternIcons);
}

void ViewContext::Init(bool editor, IGameController& controller, IViewFactory& views, Match3::ObjectPool& pool,
                       std::shared_ptr<const LevelData> level) {
    isEditor = editor;
    gameController = &controller;
    factory = &views;
    objectPool = &pool;
    currentLevel = std::move(level);
    customObjects.clear();
    data.clear();
    // Added right after clearing, so the default animations come first when GetItem() searches the
    // list.
    AddData(*Animations);
    // Drops locks that views of the previous level may have left, which would otherwise block
    // touches in the new one.
    InputLock = {};
}

void ViewContext::AddData(IViewContextItem& item) {
    // Compares addresses, so two different items of one type both stay, and GetItem() finds the
    // one added first.
    if (std::ranges::find(data, &item) == data.end()) data.push_back(&item);
}

// Moves away from zero on the side where EmitterOffset lies, and by at least MinDistance. With
// EmitterOffset -5, CellOffset 0.01 and a board 9 wide, range 2 gives -5.18; range 1 gives only
// 0.09, so the result is -5.1.
float EmitterAboveOffset(const ViewContext& context, const Board& board, int range) {
    constexpr float MinDistance = 0.1f;
    const float side = context.EmitterOffset < 0 ? -1.0f : 1.0f;
    const float above = std::abs(context.CellOffset) * static_cast<float>(board.Width() * range);
    return context.EmitterOffset + side * (std::abs(above) > MinDistance ? above : MinDistance);
}

EffectAwaiter& ViewContext::FXDestroyAwaiter() const { return Object().GetOrAdd<EffectAwaiter>(); }

Inaction& ViewContext::Inaction() const { return Object().GetOrAdd<Match3::Inaction>(); }

} // namespace Puzzle::Match3
