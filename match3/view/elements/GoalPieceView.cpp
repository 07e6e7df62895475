/*
 * Places a goal piece where the element in its cell lets it out, plays its entrance, and leaves
 * the flight to the goal to a CollectViewComponent. BuildViewComponents() creates that component,
 * and the later steps reach it through `collecting`, so it must run before them. Offset and sprite
 * are asked from the element once, in OnInit().
 */
#include "match3/view/elements/GoalPieceView.h"

#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"
#include "match3/view/animation/DefaultAnimations.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"
#include "match3/view/pieces/Collecting.h"

namespace Puzzle::Match3 {

const IGoalSourceView* FindGoalSource(const CellObjectViewBinding& piece) {
    if (const Cell* cell = piece.Observer().Owner())
        for (const ICellObject* object : cell->Objects())
            if (const auto* source = piece.Game().Board().FindView<IGoalSourceView>(object)) return source;
    return nullptr;
}

void GoalPieceView::Describe(Base::Fields& f) {
    CellObjectView::Describe(f);
    FIELDS(f, body, trail, flights, flightIsSilent, grows);
}

void GoalPieceView::BuildViewComponents(ViewComponents& components) {
    CellObjectView::BuildViewComponents(components);
    auto collect = std::make_unique<CollectViewComponent>(*this, /*hasOwnEnd*/ false, flightIsSilent);
    // `components` owns the component and `collecting` only points to it. The pointer is taken
    // before the move leaves `collect` empty.
    collecting = collect.get();
    components.push_back(std::move(collect));
}

void GoalPieceView::OnInit() {
    CellObjectView::OnInit();
    Base::Vector3 offset;
    // Without a source the offset stays zero and the sprite stays that of the template.
    if (const IGoalSourceView* source = FindGoalSource(*this)) {
        offset = source->NextPieceOffset();
        if (const auto sprite = source->NextPieceSprite()) // through a Ref: an exception if `body` has no sprite
            Engine::Ref(body->GetBelow<Engine::SpriteRenderer>())->sprite = sprite;
    }
    body->SetLocalPosition(offset);
    collecting->Gather(*body);
    if (!flights.empty()) {
        // Columns count from 0: on a board of width 9, column 8 takes the last flight and columns
        // 0 to 7 the first. With a single flight both are the same.
        const bool isLastColumn = CellPosition().X == Game().Board().Observer().Width() - 1;
        collecting->SetCollectAnimation(isLastColumn ? &flights.back() : &flights.front());
    }
    Sorter.SetActiveOn();
    Animator.AddAnimation("appear", TranslateSquashLayer,
                          grows ? Defaults().boosterSpawn : Defaults().boosterFlight.landing);
    events += collecting->CollectStarted.Subscribe([this](DeltaTime) { PlayVFX(trail, body.Get()); });
    PlayOwn("Appear");
}

/// Chooses the goal when the piece appears, so that it flies there even if the goal is complete by then.
void GoalPieceView::OnChangedCell() {
    CellObjectView::OnChangedCell();
    collecting->CanCollect();
}

bool GoalPieceView::OutlivesObject() const { return collecting->CollectionInProgress(); }

} // namespace Puzzle::Match3
