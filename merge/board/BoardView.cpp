/*
 * Keeps the pooled views of a merge board in step with the game rules. Show() builds views for
 * what is on the board and then subscribes to its signals: Spawned, Changed and Removed lead to
 * Add(), Change() and Remove(), while Update() refreshes the items and drags the held one.
 * Animations outlast the call that starts them, so their callbacks mostly carry a RuntimeId and
 * look the item up again, as it may be gone by then. An item is Busy while its view flies in or
 * waits to appear. Clear() cuts the connections and returns the registered views to the pool.
 */
#include "merge/board/BoardView.h"

#include "base/Numbers.h"
#include "engine/app/Application.h"
#include "engine/app/Log.h"
#include "engine/content/Content.h"
#include "engine/drawing/DrawingMoves.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/input/Collider2D.h"
#include "engine/motion/Animator.h"
#include "engine/motion/Moves.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/time/Clock.h"
#include "match3/view/board/TilemapController.h"
#include "match3/view/pool/EffectAwaiter.h"
#include "match3/view/pool/ObjectPool.h"
#include "merge/rules/Generators.h"
#include "sdk/log/CustomDebug.h"

#include <cmath>
#include <set>

namespace MergeGame {

using Base::Vector2;
using Base::Vector3;
using Puzzle::Match3::DestroyWithPool;

namespace {

// Gives a position the depth of a held item. Dragged, flying and settling items and the effects
// share this z instead of that of their cell.
Vector3 InFront(Vector2 position) { return {position, CellOffset::SelectedObjectZ}; }

} // namespace

void BoardView::Describe(Base::Fields& f) {
    FIELDS(f, camera, tiles, touchArea, pool, selection, item, blocker, mark, effects, animations);
    // The described name differs from the member's, so the member can be renamed freely, but this
    // string belongs to the data.
    f("skinsData", tilesSkins);
}

// --- showing a board

void BoardView::Show(BoardLogic& newBoard, MergeControlLogic& newControl, TutorialHighlightLogic& newHints) {
    // Another board may still be shown. Its connections and views must go before the pointers
    // below are replaced, or old handlers would work on the new board.
    Clear();
    board = &newBoard;
    control = &newControl;
    finger = &Object().GetOrAdd<UserControl>();
    finger->Begin(*camera, newBoard, newControl, newHints);
    ShowTiles();
    touchArea->size = {static_cast<float>(board->Width()), static_cast<float>(board->Height())};
    // Cell centres lie at whole numbers from 0 on, so the area is centred on the middle of the
    // outer cells, not on half the size. For 7 by 9 cells the offset is (3, 4), and the area
    // reaches from -0.5 to 6.5 across.
    touchArea->offset = (touchArea->size - Vector2(1, 1)) / 2;
    // These items were there before the subscriptions below, so they are added by hand, as Loaded,
    // which plays nothing.
    for (auto& logic : board->ObjectsList()) Add(*logic, {Arrival::Kind::Loaded});
    for (auto& logic : board->Blockers()) AddBlocker(*logic);
    Select(nullptr);
    for (std::size_t i = 0; i < effects->ChildCount(); ++i) pool->PrewarmObject(effects->Child(i), 10, 0);
    std::set<const Engine::SceneObject*> templates; // the usual templates, and those of certain stages
    // Stages can share a template, and the set makes sure that it is prewarmed once. TemplateOf()
    // also fills the template maps here, so a later change of stage finds its template loaded.
    for (auto& chain : board->Config.ObjectStagesConfigs)
        for (const auto& stage : chain->Stages)
            templates.insert(&TemplateOf(stageTemplates, stage.view, *item).Object());
    for (auto& kind : board->Config.ObjectBlockerStagesConfigs)
        for (const auto& stage : kind->Stages)
            templates.insert(&TemplateOf(blockerTemplates, stage.view, *blocker).Object());
    for (const auto* view : templates) pool->PrewarmObject(*view, 13, 0);
    pool->PrewarmObject(mark->Object(), 10, 0);

    boardConnections += board->Spawned.Subscribe([this](auto& logic, auto& arrival) { Add(logic, arrival); });
    boardConnections += board->Changed.Subscribe([this](auto& logic, ItemChange change) { Change(logic, change); });
    boardConnections += board->Removed.Subscribe([this](auto& logic, auto& departure) { Remove(logic, departure); });
    boardConnections +=
        board->BlockerChanged.Subscribe([this](auto& logic, int oldStage) { ChangeBlocker(logic, oldStage); });
    boardConnections += control->PickedUp.Subscribe([this](ObjectLogic& logic) {
        ObjectView* const view = ViewOf(logic);
        if (!view) return;
        // The item may still be settling from the last drop. That movement must stop, or it would
        // pull the view to its cell against FollowFinger().
        view->StopTravelling();
        if (refusedItem == logic.RuntimeId) refusedItem = -1; // it hasn't landed, so the refusal is not played
        view->SetRaised(true);
        view->LiftOverWindow();
        view->Play(Moment::Hold);
        // The gap at the start is the largest one allowed, so the item doesn't jump to the finger.
        // FollowFinger() then shrinks it.
        maxFingerDistance = (view->Object().LocalPosition().XY() - control->Finger()).Length();
        selection->SetActive(false);
    });
    boardConnections += control->Dropped.Subscribe([this](ObjectLogic& logic) { Settle(logic); });
    boardConnections += control->Tapped.Subscribe([this](ObjectLogic& logic) {
        if (ObjectView* view = ViewOf(logic)) view->Play(logic.Get<MultiMergeAddon>() ? Moment::Nudge : Moment::Click);
    });
    boardConnections += control->BlockerTapped.Subscribe([this](const BlockerLogic& logic) {
        const auto& view = blockers[&logic.Cell];
        if (view && !logic.IsWeb()) view->Play(Moment::Click);
    });
    boardConnections += board->BlockerHighlighted.Subscribe([this](const BlockerLogic& logic) {
        if (const auto& view = blockers[&logic.Cell]) view->Show(logic);
        StartBoxEffect(logic);
    });
    boardConnections += board->Refused.Subscribe([this](Refusal, const ObjectLogic* logic) {
        ObjectView* const view = logic ? ViewOf(*logic) : nullptr;
        if (!view) return;
        // A held item still has to travel back, so its refusal is remembered by id and played by
        // Settle() on arrival. One that lies on the board plays it at once.
        if (view->IsRaised())
            refusedItem = logic->RuntimeId;
        else
            view->Play(Moment::Refuse);
    });
    boardConnections += board->Happened.Subscribe([this](EventType event, const ObjectLogic* logic) {
        // Change() measures the delay and direction of boosted items from this point, so it has to
        // be set before they change.
        if (event == EventType::AcceleratorUsed) waveCenter = logic->Cell->Center();
    });
    boardConnections += control->SelectionChanged.Subscribe([this](const ObjectLogic* logic) { Select(logic); });
    boardConnections += control->TargetChanged.Subscribe([this](const ObjectLogic* target) {
        // Goes over the whole map so that the former target loses its glow too. A null target
        // clears it, and views whose state stays the same ignore the call.
        for (auto& [id, view] : items)
            if (view) view->SetHighlighted(target && id == target->RuntimeId);
    });
    boardConnections += newHints.HintShown.Subscribe([this](auto& first, auto& second) {
        Lean(first, second);
        Lean(second, first);
    });
    boardConnections += finger->Pressed.Subscribe([this](const CellLogic& cell) {
        if (ObjectView* view = ViewOf(*cell.ChildObject)) view->StopHint();
        // Uses find() so that pressing a cell without a blocker adds no empty entry to the map.
        if (const auto web = blockers.find(&cell); web != blockers.end() && web->second) web->second->StopHint();
    });
}

void BoardView::ShowTiles() {
    auto& tilemap = *tiles->Object().Get<Puzzle::Match3::TilemapDescription>();
    // Saved once, before a skin replaces them. Read later, they could be the sheets of the last
    // board's skin, and the default look would be lost.
    if (defaultSheets.empty()) defaultSheets = tilemap.sheets;
    const MergeSkinType skinType = board->Config.SkinType;
    const auto skin = std::ranges::find(tilesSkins, skinType, &TilesSkin::skinType);
    if (skin == tilesSkins.end() && skinType != MergeSkinType::Default)
        CustomDebug::LogFormat("No data found for skinType={0}", skinType);
    // The sheets are in place before the tiles are updated below. A skin type without an entry
    // gets the default ones, also after a board with another skin.
    tilemap.sheets = skin == tilesSkins.end() ? defaultSheets : skin->sheets;
    tiles->UpdateConfiguration(board->Width(), board->Height());
    for (const CellLogic* cell : board->AllCells()) tiles->OnTryChange({cell->X, cell->Y}, true);
}

void BoardView::Clear() {
    // Disconnects first, so that no signal reaches a half-cleared view. Views that are already
    // leaving are not in the maps and finish by themselves; their callbacks find board or control
    // null and stop.
    boardConnections.Clear();
    board = nullptr;
    control = nullptr;
    if (finger) finger->End();
    for (auto& [id, view] : items)
        if (view) DestroyWithPool(view->Object());
    for (auto& [cell, view] : blockers)
        if (view) DestroyWithPool(view->Object());
    for (auto& [cell, view] : marks)
        if (view) DestroyWithPool(view->Object());
    while (!boxEffects.empty()) EndBoxEffect(*boxEffects.begin()->first);
    items.clear();
    blockers.clear();
    marks.clear();
}

template <class View>
View& BoardView::TakeFromPool(const View& source, Vector3 position) {
    // A pooled view may have served another item, so it gets its position and animations anew. The
    // caller still has to call Show() on it.
    Engine::SceneObject& object = pool->GetObject(source.Object(), Object());
    object.SetLocalPosition(position);
    View& view = *object.template Get<View>();
    view.SetDefaultAnimations(*animations);
    return view;
}

template <class View>
const View& BoardView::TemplateOf(std::map<std::string, std::shared_ptr<View>>& templates, const std::string& address,
                                  const View& defaultTemplate) {
    if (address.empty()) return defaultTemplate;
    // A failed load leaves a null entry: the default is returned, and the next call tries again.
    // The map shares ownership of the loaded template, which keeps the returned reference valid.
    auto& loaded = templates[address];
    if (!loaded) loaded = Engine::App().content.Load<View>(address);
    return loaded ? *loaded : defaultTemplate;
}

ObjectView& BoardView::CreateView(const ObjectLogic& logic) {
    ObjectView& view =
        TakeFromPool(TemplateOf(stageTemplates, logic.Config().view, *item), CellOffset::ObjectPlace(*logic.Cell));
    // Replaces the item's entry without touching a former view. A caller that changes the stage
    // must already hold the old view and let it leave, or it would stay on the board with nothing
    // to find it by.
    items[logic.RuntimeId] = &view;
    view.Show(logic);
    return view;
}

ObjectView* BoardView::ViewOf(const ObjectLogic& logic) const {
    const auto found = items.find(logic.RuntimeId);
    return found == items.end() ? nullptr : found->second.Get();
}

void BoardView::Update() {
    // There is no board before Show() and after Clear(). Otherwise the items are refreshed in each
    // frame, because their clocks, waking and idle movements advance in Refresh().
    if (!board) return;
    FollowFinger();
    for (auto& logic : board->ObjectsList())
        if (ObjectView* view = ViewOf(*logic)) view->Refresh(*logic);
}

void BoardView::FollowFinger() {
    const ObjectLogic* const dragged = control->MovingObject();
    ObjectView* const view = dragged ? ViewOf(*dragged) : nullptr;
    if (!view) return;
    // The allowed gap shrinks by a share of itself per frame: with a LerpUpdate of 10 and a frame
    // of 0.02 seconds, a gap of 1 becomes 0.8. The clamp keeps a long frame from making it
    // negative.
    maxFingerDistance *= 1 - Base::Clamp01(animations->FingerFollow.LerpUpdate * Engine::App().clock.Delta());
    const Vector2 target = control->Finger(), offset = view->Object().LocalPosition().XY() - target;
    const float distance = offset.Length();
    // With 0.5 allowed, an offset of (0, 2) is shortened to (0, 0.5), so the item is towed behind
    // the finger. A smaller offset leaves the item where it is, which also rules out a division by
    // zero.
    view->Object().SetLocalPosition(
        InFront(target + (distance > maxFingerDistance ? offset * (maxFingerDistance / distance) : offset)));
}

// --- items

void BoardView::Add(ObjectLogic& logic, const Arrival& arrival) {
    // The view must be registered first, as Fly() and BringFromStack() fetch it with ViewOf().
    ObjectView& view = CreateView(logic);
    switch (arrival.kind) {
    case Arrival::Kind::Loaded: break;
    case Arrival::Kind::Appeared:
        view.Play(Moment::Appear);
        Play("ItemSpawn", logic.Cell->Center());
        break;
    case Arrival::Kind::Flown:
    case Arrival::Kind::OfMerge: Fly(logic, arrival); break;
    case Arrival::Kind::FromStack: BringFromStack(logic); break;
    }
}

void BoardView::Fly(ObjectLogic& logic, const Arrival& arrival) {
    ObjectView& view = *ViewOf(logic);
    Engine::SceneObject& object = view.Object();
    const Vector2 from = arrival.from->Center(), to = logic.Cell->Center();
    const bool isSpawned = arrival.kind == Arrival::Kind::Flown, isSpecial = isSpawned && logic.IsSpecial();
    const SpawnAnimationConfig& config = isSpecial ? animations->AlternativeSpawn : animations->Spawn;
    const Vector2 offset = to - from, screen = control->screenSize;
    constexpr float MinScale = 0.01f;
    // The flight is measured in parts of the screen, and the curve turns that into a speed factor:
    // with 2, a duration of 0.4 seconds becomes 0.2. The minimum avoids a division by zero. The
    // result of a merge keeps the full duration.
    const float scale = isSpawned ? std::max(config.DistanceToTimeScale.At(
                                                 Vector2(offset.x / screen.x, offset.y / screen.y).Length()),
                                             MinScale)
                                  : 1,
                seconds = config.MoveSetting.duration / scale;
    const Moment moment = isSpecial ? Moment::Soar : Moment::Fly;
    // Land() clears it. Until then the item is on its cell in the rules, but its view is still
    // under way.
    logic.Busy = true;
    view.SetRaised(true);
    // The body's movement and the delay of the effect are divided by the same factor, so they stay
    // in step with the flight.
    view.Play(moment, 0, view.Seconds(moment) / scale);
    object.SetLocalPosition(InFront(from));
    view.Travel(Engine::MoveLocalTo(object, InFront(to), seconds)
                    .SetEase(config.MoveSetting.ease)
                    .OnComplete([this, id = logic.RuntimeId] { Land(id); }));
    if (!isSpawned) return;
    // The item can be removed or the board cleared before the effect is due, so it is looked up
    // again. The effect plays at its cell, not at the place reached in flight.
    Engine::CallAfter(config.SpawnFxDelay / scale, *this, [this, id = logic.RuntimeId] {
        const ObjectLogic* const flying = board ? board->GetObjectById(id) : nullptr;
        if (flying) Play(flying->IsBubbled() ? "BubbleSpawn" : "ItemSpawn", flying->Cell->Center());
    });
}

void BoardView::BringFromStack(ObjectLogic& logic) {
    logic.Busy = true;
    ViewOf(logic)->Object().SetActive(false);
    // The window decides when this runs, so it checks that this view still exists as well as the
    // item. Land() comes before Unpacked, so listeners find the item visible and no longer busy.
    std::function<void()> onLanded = [self = Engine::Ref(this), id = logic.RuntimeId] {
        const ObjectLogic* const item = self && self->board ? self->board->GetObjectById(id) : nullptr;
        if (!item) return;
        self->Land(id);
        self->Play("ItemSpawn", item->Cell->Center());
        self->Unpacked.Raise(*item);
    };
    // Without a handler the item lands at once instead of staying hidden and busy.
    if (!bringFromStack) return onLanded();
    bringFromStack(logic, Object().LocalToWorld({logic.Cell->Center(), 0}), std::move(onLanded));
}

// Ends both Fly() and BringFromStack(): a view from the stack is still hidden, a flown one still
// raised at the front depth. The cell is read only now, so the view rests where the item is at
// this moment.
void BoardView::Land(int id) {
    ObjectLogic* const logic = board ? board->GetObjectById(id) : nullptr;
    ObjectView* const view = logic ? ViewOf(*logic) : nullptr;
    if (!view) return;
    logic->Busy = false;
    view->Object().SetActive(true);
    view->SetRaised(false);
    view->Object().SetLocalPosition(CellOffset::ObjectPlace(*logic->Cell));
    view->Play(Moment::Land);
}

void BoardView::Settle(ObjectLogic& logic, Moment arrival) {
    ObjectView* const view = ViewOf(logic);
    if (!view) return;
    Engine::SceneObject& object = view->Object();
    const Vector3 to = InFront(logic.Cell->Center()), offset = object.LocalPosition() - to;
    constexpr float Tolerance = 0.001f;
    // An exponential approach doesn't arrive, so the time is chosen to leave 0.001 of a cell. From
    // 1 cell away the decay is ln 1000, about 6.9, which takes 0.69 seconds with a LerpUpdate of
    // 10. Within the tolerance, decay and time are 0.
    const float decay = std::log(std::max(offset.Length() / Tolerance, 1.0f)),
                seconds = decay / animations->ChangeCell.LerpUpdate;
    if (view->IsRaised()) view->Play(Moment::Lower, 0, seconds); // not if it only makes room for another one
    view->Travel(Engine::Over(seconds,
                              [&object, to, offset, decay](float progress) {
                                  object.SetLocalPosition(to + offset * std::exp(-decay * progress));
                              })
                     .SetEase(Engine::Ease::Linear)
                     .TieTo(object)
                     .OnComplete([this, arrival, id = logic.RuntimeId] {
                         const ObjectLogic* const settled = board ? board->GetObjectById(id) : nullptr;
                         ObjectView* const settledView = settled ? ViewOf(*settled) : nullptr;
                         if (!settledView) return;
                         settledView->SetRaised(false);
                         // A refusal that came while the item was held replaces the arrival, and
                         // is then forgotten so that the next landing is a normal one.
                         settledView->Play(id == refusedItem ? Moment::Refuse : arrival);
                         if (id == refusedItem) refusedItem = -1;
                         // Removes the rest of the offset and brings the view back from the front
                         // depth to that of its cell.
                         settledView->Object().SetLocalPosition(CellOffset::ObjectPlace(*settled->Cell));
                     }));
}

void BoardView::Change(ObjectLogic& logic, ItemChange change) {
    ObjectView* const view = ViewOf(logic);
    if (!view) return;
    const Vector2 position = logic.Cell->Center();
    switch (change) {
    case ItemChange::Merged: // the new stage may look quite different
        if (!view->HasAnimations()) Engine::Log::Error("BAD MERGE ANIMATIONS");
        // The old view goes behind its successor and leaves on its own. After CreateView() the
        // item's id leads to the new view.
        view->StepBack();
        view->Leave(Moment::Yield);
        // Play() applies the first pose of Merge at once, so the new view holds it until the delay
        // is over.
        CreateView(logic).Play(Moment::Merge, animations->NewObjectSpawnDelay);
        // Higher stages give more particles: stage 3 has a strength of 1.6, which turns a burst of
        // 10 into 16.
        Play("ItemMerge", position, 1 + 0.2f * static_cast<float>(logic.Stage()));
        break;
    case ItemChange::Transformed: {
        // A full piggy or a used up generator disappears first. Its next stage stays hidden until then.
        const bool isFull = logic.Stage() > 0;
        if (isFull) {
            view->ShowFeedingProgress(1);
            Play("ItemMerge", position);
        }
        logic.Busy = true;
        // The new view is registered already, so a lookup by id finds it, and not the old one,
        // when the callback below shows it.
        CreateView(logic).Object().SetActive(false);
        view->Leave(isFull ? Moment::Fill : Moment::Yield, 0, [this, isFull, id = logic.RuntimeId] {
            ObjectLogic* const next = board ? board->GetObjectById(id) : nullptr;
            ObjectView* const nextView = next ? ViewOf(*next) : nullptr;
            if (!nextView) return;
            next->Busy = false;
            nextView->Object().SetActive(true);
            nextView->Play(isFull ? Moment::Appear : Moment::Merge);
            Play("ItemMerge", next->Cell->Center());
        });
        break;
    }
    case ItemChange::BubbleBought:
        view->BurstBubble();
        view->Play(Moment::Bought);
        Play("BubbleBurst", position);
        break;
    case ItemChange::Recharged: break; // the clock shows it
    case ItemChange::Fed:
        // A piggy that was dropped on its food moves to the food's cell.
        view->IsRaised() ? Settle(logic, Moment::Nudge) : view->Play(Moment::Nudge);
        if (!logic.Get<MultiMergeAddon>()->IsFull() || logic.IsFinalStage())
            Play("ItemMerge", position); // else it transforms
        break;
    case ItemChange::BubbleAppeared: break;
    case ItemChange::Spawning: view->Play(Moment::Give); break;
    case ItemChange::CooldownStarted: break; // the item still plays Moment::Give
    case ItemChange::Boosted: {
        const auto& wave = animations->Accelerated;
        const Vector2 offset = position - waveCenter;
        // Movement and lean share a delay that depends on the distance from the accelerator, so
        // the boost can spread over the board as a wave.
        const float delay = wave.DistanceToDelayCurve.At(offset.Length());
        view->Play(Moment::Boost, delay);
        // The direction is either away from the accelerator or straight up. PieceView::Lean()
        // normalizes it, so the distance counts through the curve alone.
        view->Lean(wave.MoveFromCenter ? offset : Vector2(0, 1),
                   {wave.DistanceToMoveOffset.At(offset.Length()), wave.seconds, wave.swings, wave.way}, delay);
        if (const auto* resting = logic.Get<TimedGeneratorAddon>()) view->BoostClock(*resting);
        break;
    }
    }
}

void BoardView::Remove(ObjectLogic& logic, const Departure& departure) {
    ObjectView* const view = ViewOf(logic);
    // The item leaves the map at once, so it is no longer refreshed or found, while its view lives
    // on until the departure has played.
    items.erase(logic.RuntimeId);
    if (!view) return;
    view->SetHighlighted(false);
    view->StopTravelling();
    const Vector2 position = view->Object().LocalPosition().XY();
    switch (departure.kind) {
    case Departure::Kind::Merged: {
        const Dodi::TweenConfig& move = animations->MergeSourceMove;
        // Swallow begins at the size of a held item. Others, such as food for a piggy, have their usual size.
        const Moment moment = view->IsRaised() ? Moment::Swallow : Moment::Yield;
        view->Travel(move.MoveLocal(view->Object(), InFront(departure.to->Center())));
        // The delay lets movement and travel end together: a travel of 0.3 seconds and a movement
        // of 0.1 give 0.2. A movement longer than the travel starts at once. The board may be
        // cleared meanwhile, hence the check of control.
        return view->Leave(moment, std::max(move.Time() - animations->At(moment).seconds, 0.0f), [this] {
            if (control) control->SelectBubbled();
        });
    }
    case Departure::Kind::HandedIn:
        // Raised before the view returns to the pool, because listeners get the place where it is
        // now.
        HandedIn.Raise(logic, view->Object().Position());
        return DestroyWithPool(view->Object());
    case Departure::Kind::BubbleBurst:
        view->BurstBubble();
        Play("BubbleBurst", position);
        return view->Leave(Moment::Expire);
    case Departure::Kind::UsedUp:
        // Generators that don't recharge disappear without an effect.
        if (logic.Get<RechargeAcceleratorAddon>()) Play("AcceleratorActivate", position);
        if (logic.Get<TimedGeneratorAddon>()) Play("ItemDestroy", position);
        break;
    case Departure::Kind::Deleted: break;
    }
    // UsedUp and Deleted end here; the other kinds have returned with a departure of their own.
    view->Leave();
}

void BoardView::Lean(const ObjectLogic& logic, const ObjectLogic& towards) {
    ObjectView* const view = ViewOf(logic);
    if (!view || !logic.Cell || !towards.Cell) return;
    view->Lean(towards.Cell->Center() - logic.Cell->Center(), animations->Hint);
    view->Play(Moment::Hint);
    if (logic.Cell->ChildBlocker)
        if (const auto& web = blockers[logic.Cell]) {
            web->Play(Moment::Flutter);
            web->Lean(towards.Cell->Center() - logic.Cell->Center(), animations->HintBlocker);
        }
}

Engine::SceneObject* BoardView::BeginEffect(std::string_view name, Vector2 position, float strength) {
    const Engine::SceneObject* const found = name.empty() ? nullptr : effects->FindChild(name);
    if (!found) return nullptr;
    Engine::SceneObject& played = pool->GetObject(*found, Object());
    played.SetLocalPosition(InFront(position));
    for (auto* part : played.GetAllBelow<Engine::ParticleEffect>()) {
        // Works on a copy, and the changed counts last until the object is pooled, so its next use
        // starts from the usual numbers. Bursts of a single particle are not scaled.
        auto bursts = part->bursts;
        for (auto& burst : bursts)
            if (burst.count > 1) burst.count = Base::Round(static_cast<float>(burst.count) * strength);
        if (strength != 1) Puzzle::Match3::SetUntilPooled(played, part->bursts, bursts);
        part->Play(false);
    }
    return &played;
}

void BoardView::Play(std::string_view effect, Vector2 position, float strength) {
    // An empty or unknown name plays nothing. The effect is handed to the awaiter, whereas those
    // of boxes are kept in boxEffects and ended by EndBoxEffect().
    if (auto* played = BeginEffect(effect, position, strength))
        pool->Object().GetOrAdd<Puzzle::Match3::EffectAwaiter>().PutFx(*played);
}

void BoardView::StartBoxEffect(const BlockerLogic& logic) {
    // A box can be highlighted again. A second effect would replace the first one in the map,
    // which could then no longer be ended.
    if (boxEffects.contains(&logic.Cell)) return;
    const auto& skin = logic.Config.GetSkinsData(logic.Stage(), board->Config.SkinType);
    if (auto* played = BeginEffect(skin.highlightStarFx, logic.Cell.Center())) boxEffects[&logic.Cell] = played;
}

void BoardView::EndBoxEffect(const CellLogic& cell) {
    // For a cell without an effect this adds an empty entry, which the next line removes, so
    // callers need not check first.
    const auto ended = std::exchange(boxEffects[&cell], nullptr);
    boxEffects.erase(&cell);
    if (ended) DestroyWithPool(*ended);
}

void BoardView::Select(const ObjectLogic* logic) {
    // During the main tutorial, the selection is not shown.
    const bool isShown = logic && logic->Cell && board->IsMainTutorialCompleted;
    const Vector3 position = isShown ? Vector3(logic->Cell->Center(), 6) : Vector3();
    // Selecting the same place again must not restart the Show animation.
    if (isShown && selection->IsActive() && selection->LocalPosition() == position) return;
    selection->SetActive(isShown);
    if (!isShown) return;
    selection->SetLocalPosition(position);
    if (auto* animator = selection->Get<Engine::Animator>()) animator->SetTrigger("Show");
}

void BoardView::UpdateHighlighting(const std::vector<const CellLogic*>& cells) {
    const auto fade = [&config = animations->OrderedMarkFade](Engine::SpriteRenderer& sprite, float alpha) {
        return config.Run(Engine::FadeTo(sprite, alpha, config.duration));
    };
    for (auto& [cell, old] : marks)
        if (std::ranges::find(cells, cell) == cells.end()) {
            // Unwanted marks go to the pool when they have faded out, but leave the map right
            // after this loop, which must not erase while it iterates. A cell that is marked again
            // meanwhile gets a new sprite.
            fade(*old, 0).OnComplete([old = old] { DestroyWithPool(old->Object()); });
        }
    std::erase_if(marks, [&](auto& entry) { return std::ranges::find(cells, entry.first) == cells.end(); });
    for (const CellLogic* cell : cells) {
        // Cells that keep their mark are skipped, so repeated calls with the same cells don't make
        // it blink.
        if (marks.contains(cell)) continue;
        Engine::SceneObject& added = pool->GetObject(mark->Object(), Object());
        added.SetLocalPosition({cell->Center(), 7});
        auto& sprite = *added.Get<Engine::SpriteRenderer>();
        sprite.color.a = 0;
        fade(sprite, 1);
        marks[cell] = &sprite;
    }
}

// --- blockers

void BoardView::AddBlocker(const BlockerLogic& logic) {
    BlockerView& view = TakeFromPool(TemplateOf(blockerTemplates, logic.StageConfig().view, *blocker),
                                     CellOffset::BlockerPlace(logic.Cell));
    // Takes over the entry of the cell. ChangeBlocker() lets the former view leave before it calls
    // this.
    blockers[&logic.Cell] = &view;
    view.Show(logic);
}

// The rules have already moved on when this runs: logic has the new stage, below 0 if no layer is
// left, while the signal and the destroy effect belong to the broken layer, oldStage.
void BoardView::ChangeBlocker(const BlockerLogic& logic, int oldStage) {
    if (const auto& oldView = blockers[&logic.Cell]) {
        if (!oldView->HasAnimations()) Engine::Log::Error("BAD BLOCKER ANIAMTION ");
        if (logic.IsBeingOpened()) oldView->PlayUnlockAnimation();
        // Lets the old layer crumble in front of the next one, which is added at the same place.
        oldView->SetRaised(true);
        oldView->Leave(Moment::Crumble);
    }
    blockers.erase(&logic.Cell);
    const auto& skin = logic.Config.GetSkinsData(oldStage, board->Config.SkinType);
    const auto& stages = logic.Config.Stages;
    // The cast turns a negative stage into a huge number, so one comparison rejects both ends of
    // the range.
    if (std::size_t(oldStage) < stages.size()) Broken.Raise(stages[std::size_t(oldStage)]);
    Play(skin.destroyFx, logic.Cell.Center());
    if (logic.IsBeingOpened()) Play(skin.getOffStarFx, logic.Cell.Center());
    if (!logic.IsHighlighted()) EndBoxEffect(logic.Cell);
    if (logic.Stage() >= 0) {
        AddBlocker(logic);
        if (!logic.IsHighlighted()) blockers[&logic.Cell]->Play(Moment::Emerge); // a highlighted box plays Moment::Beg
    }
    const bool wasWeb = oldStage == 0 && logic.Config.Type != BlockerType::OnlyBoxes; // the item was visible below it
    // An item that could already be seen, or still has a layer over it, plays Emerge. When the
    // last layer of an OnlyBoxes blocker breaks, the item comes into sight and plays Merge.
    if (logic.Cell.ChildObject)
        if (ObjectView* view = ViewOf(*logic.Cell.ChildObject))
            view->Play(logic.Stage() >= 0 || wasWeb ? Moment::Emerge : Moment::Merge);
}

} // namespace MergeGame
