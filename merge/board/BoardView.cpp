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

Vector3 Raised(Vector2 place) { return {place, CellOffset::SelectedObjectZ}; }

} // namespace

void BoardView::Describe(Base::Fields& f) {
    FIELDS(f, camera, tiles, touchArea, pool, selection, item, blocker, mark, effects, animations);
    f("skinsData", tilesSkins);
}

// --- showing a board

void BoardView::Show(BoardLogic& newBoard, MergeControlLogic& newControl, TutorialHighlightLogic& newHints) {
    Clear();
    board = &newBoard;
    control = &newControl;
    finger = &Object().GetOrAdd<UserControl>();
    finger->Begin(*camera, newBoard, newControl, newHints);
    ShowTiles();
    touchArea->size = {static_cast<float>(board->Width()), static_cast<float>(board->Height())};
    touchArea->offset = (touchArea->size - Vector2(1, 1)) / 2;
    for (auto& one : board->ObjectsList()) Add(*one, {Arrival::Way::Loaded});
    for (auto& one : board->Blockers()) AddBlocker(*one);
    Select(nullptr);
    for (std::size_t i = 0; i < effects->ChildCount(); ++i) pool->PrewarmObject(effects->Child(i), 10, 0);
    std::set<const Engine::SceneObject*> own; // the usual templates, and those of certain stages
    for (auto& chain : board->Config.ObjectStagesConfigs)
        for (const auto& stage : chain->Stages) own.insert(&OwnView(ownViews, stage.view, *item).Object());
    for (auto& kind : board->Config.ObjectBlockerStagesConfigs)
        for (const auto& stage : kind->Stages) own.insert(&OwnView(ownBlockers, stage.view, *blocker).Object());
    for (const auto* view : own) pool->PrewarmObject(*view, 13, 0);
    pool->PrewarmObject(mark->Object(), 10, 0);

    news += board->Spawned.Subscribe([this](auto& one, auto& arrival) { Add(one, arrival); });
    news += board->Changed.Subscribe([this](auto& one, ItemChange change) { Change(one, change); });
    news += board->Removed.Subscribe([this](auto& one, auto& departure) { Remove(one, departure); });
    news += board->BlockerChanged.Subscribe([this](auto& one, int oldStage) { ChangeBlocker(one, oldStage); });
    news += control->PickedUp.Subscribe([this](ObjectLogic& one) {
        ObjectView* const view = ViewOf(one);
        if (!view) return;
        view->StopTravelling();
        view->SetRaised(true);
        view->Play(Moment::Hold);
        reach = (view->Object().LocalPosition().XY() - control->Finger()).Length();
        selection->SetActive(false);
    });
    news += control->Dropped.Subscribe([this](ObjectLogic& one) { Settle(one); });
    news += control->Tapped.Subscribe([this](ObjectLogic& one) {
        if (ObjectView* view = ViewOf(one)) view->Play(one.Get<MultiMergeAddon>() ? Moment::Nudge : Moment::Click);
    });
    news += control->BlockerTapped.Subscribe([this](const BlockerLogic& one) {
        const auto& view = blockers[&one.Cell];
        if (view && !one.IsWeb()) view->Play(Moment::Click);
    });
    news += board->BlockerHighlighted.Subscribe([this](const BlockerLogic& one) {
        if (const auto& view = blockers[&one.Cell]) view->Show(one);
        PlayOver(one);
    });
    news += board->Refused.Subscribe([this](Refusal, const ObjectLogic* one) {
        ObjectView* const view = one ? ViewOf(*one) : nullptr;
        if (!view) return;
        if (view->IsRaised())
            refused = one->RuntimeId;
        else
            view->Play(Moment::Refuse);
    });
    news += board->Happened.Subscribe([this](EventType event, const ObjectLogic* one) {
        if (event == EventType::AcceleratorUsed) waveCenter = one->Cell->Center();
    });
    news += control->SelectionChanged.Subscribe([this](const ObjectLogic* one) { Select(one); });
    news += control->TargetChanged.Subscribe([this](const ObjectLogic* target) {
        for (auto& [id, view] : items)
            if (view) view->SetHighlighted(target && id == target->RuntimeId);
    });
    news += newHints.HintShown.Subscribe([this](auto& first, auto& second) {
        Lean(first, second);
        Lean(second, first);
    });
    news += finger->Pressed.Subscribe([this](const CellLogic& cell) {
        if (ObjectView* view = ViewOf(*cell.ChildObject)) view->StopHint();
        if (const auto web = blockers.find(&cell); web != blockers.end() && web->second) web->second->StopHint();
    });
}

void BoardView::ShowTiles() {
    auto& look = *tiles->Object().Get<Puzzle::Match3::TilemapDescription>();
    if (usualSheets.empty()) usualSheets = look.sheets;
    const MergeSkinType worn = board->Config.SkinType;
    const auto skin = std::ranges::find(tilesSkins, worn, &TilesSkin::skinType);
    if (skin == tilesSkins.end() && worn != MergeSkinType::Default)
        CustomDebug::LogFormat("No data found for skinType={0}", worn);
    look.sheets = skin == tilesSkins.end() ? usualSheets : skin->sheets;
    tiles->UpdateConfiguration(board->Width(), board->Height());
    for (const CellLogic* cell : board->AllCells()) tiles->OnTryChange({cell->X, cell->Y}, true);
}

void BoardView::Clear() {
    news.Clear();
    board = nullptr;
    control = nullptr;
    if (finger) finger->End();
    for (auto& [id, view] : items)
        if (view) DestroyWithPool(view->Object());
    for (auto& [cell, view] : blockers)
        if (view) DestroyWithPool(view->Object());
    for (auto& [cell, view] : marks)
        if (view) DestroyWithPool(view->Object());
    while (!lasting.empty()) EndOver(*lasting.begin()->first);
    items.clear();
    blockers.clear();
    marks.clear();
}

template <class View>
View& BoardView::Make(const View& source, Vector3 place) {
    Engine::SceneObject& object = pool->GetObject(source.Object(), Object());
    object.SetLocalPosition(place);
    View& view = *object.template Get<View>();
    view.SetUsualAnimations(*animations);
    return view;
}

template <class View>
const View& BoardView::OwnView(std::map<std::string, std::shared_ptr<View>>& views, const std::string& address,
                               const View& usual) {
    if (address.empty()) return usual;
    auto& own = views[address];
    if (!own) own = Engine::App().content.Load<View>(address);
    return own ? *own : usual;
}

ObjectView& BoardView::MakeView(const ObjectLogic& one) {
    ObjectView& view = Make(OwnView(ownViews, one.Config().view, *item), CellOffset::ObjectPlace(*one.Cell));
    items[one.RuntimeId] = &view;
    view.Show(one);
    return view;
}

ObjectView* BoardView::ViewOf(const ObjectLogic& one) const {
    const auto found = items.find(one.RuntimeId);
    return found == items.end() ? nullptr : found->second.Get();
}

void BoardView::Update() {
    if (!board) return;
    FollowFinger();
    for (auto& one : board->ObjectsList())
        if (ObjectView* view = ViewOf(*one)) view->Refresh(*one);
}

void BoardView::FollowFinger() {
    const ObjectLogic* const held = control->MovingObject();
    ObjectView* const view = held ? ViewOf(*held) : nullptr;
    if (!view) return;
    reach *= 1 - Base::Clamp01(animations->FingerFollow.LerpUpdate * Engine::App().clock.Delta());
    const Vector2 to = control->Finger(), behind = view->Object().LocalPosition().XY() - to;
    const float distance = behind.Length();
    view->Object().SetLocalPosition(Raised(to + (distance > reach ? behind * (reach / distance) : behind)));
}

// --- items

void BoardView::Add(ObjectLogic& one, const Arrival& arrival) {
    ObjectView& view = MakeView(one);
    switch (arrival.way) {
    case Arrival::Way::Loaded: break;
    case Arrival::Way::Appeared:
        view.Play(Moment::Land);
        Play("ItemSpawn", one.Cell->Center());
        break;
    case Arrival::Way::Flown:
    case Arrival::Way::OfMerge: Fly(one, arrival); break;
    case Arrival::Way::FromStack: BringFromStack(one); break;
    }
}

void BoardView::Fly(ObjectLogic& one, const Arrival& arrival) {
    ObjectView& view = *ViewOf(one);
    Engine::SceneObject& object = view.Object();
    const Vector2 from = arrival.from->Center(), to = one.Cell->Center();
    const bool isGift = arrival.way == Arrival::Way::Flown, isSpecial = isGift && one.IsSpecial();
    const SpawnAnimationConfig& how = isSpecial ? animations->AlternativeSpawn : animations->Spawn;
    const Vector2 way = to - from, screen = control->view;
    constexpr float Slowest = 0.01f;
    const float scale = isGift
                            ? std::max(how.DistanceToTimeScale.At(Vector2(way.x / screen.x, way.y / screen.y).Length()),
                                       Slowest)
                            : 1,
                seconds = how.MoveSetting.duration / scale;
    const Moment moment = isSpecial ? Moment::Soar : Moment::Fly;
    one.Busy = true;
    view.SetRaised(true);
    view.Play(moment, 0, view.Seconds(moment) / scale);
    object.SetLocalPosition(Raised(from));
    view.Travel(Engine::MoveLocalTo(object, Raised(to), seconds)
                    .SetEase(how.MoveSetting.ease)
                    .OnComplete([this, id = one.RuntimeId] { Land(id); }));
    if (!isGift) return;
    Engine::CallAfter(how.SpawnFxDelay / scale, *this, [this, id = one.RuntimeId] {
        const ObjectLogic* const flying = board ? board->GetObjectById(id) : nullptr;
        if (flying) Play(flying->IsBubbled() ? "BubbleSpawn" : "ItemSpawn", flying->Cell->Center());
    });
}

void BoardView::BringFromStack(ObjectLogic& one) {
    one.Busy = true;
    ViewOf(one)->Object().SetActive(false);
    std::function<void()> landed = [self = Engine::Ref(this), id = one.RuntimeId] {
        const ObjectLogic* const item = self && self->board ? self->board->GetObjectById(id) : nullptr;
        if (!item) return;
        self->Land(id);
        self->Play("ItemSpawn", item->Cell->Center());
        self->Unpacked.Raise(*item);
    };
    if (!bringFromStack) return landed();
    bringFromStack(one, Object().LocalToWorld({one.Cell->Center(), 0}), std::move(landed));
}

void BoardView::Land(int item) {
    ObjectLogic* const landed = board ? board->GetObjectById(item) : nullptr;
    ObjectView* const view = landed ? ViewOf(*landed) : nullptr;
    if (!view) return;
    landed->Busy = false;
    view->Object().SetActive(true);
    view->SetRaised(false);
    view->Object().SetLocalPosition(CellOffset::ObjectPlace(*landed->Cell));
    view->Play(Moment::Land);
}

void BoardView::Settle(ObjectLogic& one, Moment arrival) {
    ObjectView* const view = ViewOf(one);
    if (!view) return;
    Engine::SceneObject& object = view->Object();
    const Vector3 to = Raised(one.Cell->Center()), way = object.LocalPosition() - to;
    constexpr float Near = 0.001f;
    const float fall = std::log(std::max(way.Length() / Near, 1.0f));
    view->Travel(Engine::Over(fall / animations->ChangeCell.LerpUpdate,
                              [&object, to, way, fall](float share) {
                                  object.SetLocalPosition(to + way * std::exp(-fall * share));
                              })
                     .SetEase(Engine::Ease::Linear)
                     .TieTo(object)
                     .OnComplete([this, arrival, id = one.RuntimeId] {
                         const ObjectLogic* const settled = board ? board->GetObjectById(id) : nullptr;
                         ObjectView* const its = settled ? ViewOf(*settled) : nullptr;
                         if (!its) return;
                         its->SetRaised(false);
                         its->Play(id == refused ? Moment::Refuse : arrival);
                         if (id == refused) refused = -1;
                         its->Object().SetLocalPosition(CellOffset::ObjectPlace(*settled->Cell));
                     }));
}

void BoardView::Change(ObjectLogic& one, ItemChange change) {
    ObjectView* const view = ViewOf(one);
    if (!view) return;
    const Vector2 place = one.Cell->Center();
    switch (change) {
    case ItemChange::Merged: // the new stage may look quite different
        if (!view->HasAnimations()) Engine::Log::Error("BAD MERGE ANIMATIONS");
        view->StepBack();
        view->Leave(Moment::Yield);
        MakeView(one).Play(Moment::Merge, animations->NewObjectSpawnDelay);
        Play("ItemMerge", place, 1 + 0.2f * static_cast<float>(one.Stage()));
        break;
    case ItemChange::Transformed: {
        // A full piggy or a used up generator disappears first. Its next stage stays hidden until then.
        const bool isFull = one.Stage() > 0;
        if (isFull) {
            view->ShowMeal(1);
            Play("ItemMerge", place);
        }
        one.Busy = true;
        MakeView(one).Object().SetActive(false);
        view->Leave(isFull ? Moment::Fill : Moment::Yield, 0, [this, isFull, id = one.RuntimeId] {
            ObjectLogic* const next = board ? board->GetObjectById(id) : nullptr;
            ObjectView* const its = next ? ViewOf(*next) : nullptr;
            if (!its) return;
            next->Busy = false;
            its->Object().SetActive(true);
            its->Play(isFull ? Moment::Appear : Moment::Merge);
            if (!isFull) Play("ItemMerge", next->Cell->Center());
        });
        break;
    }
    case ItemChange::BubbleBought:
        view->BurstBubble();
        view->Play(Moment::Bought);
        Play("BubbleBurst", place);
        break;
    case ItemChange::Recharged: break; // the clock shows it
    case ItemChange::Fed:
        // A piggy that was dropped on its food moves to the food's cell.
        view->IsRaised() ? Settle(one, Moment::Nudge) : view->Play(Moment::Nudge);
        if (!one.Get<MultiMergeAddon>()->IsFull() || one.IsFinalStage()) Play("ItemMerge", place); // else it transforms
        break;
    case ItemChange::BubbleAppeared: break;
    case ItemChange::Spawning: view->Play(Moment::Give); break;
    case ItemChange::CooldownStarted: break; // the item still plays Moment::Give
    case ItemChange::Boosted: {
        const auto& wave = animations->Accelerated;
        const Vector2 way = place - waveCenter;
        const float delay = wave.DistanceToDelayCurve.At(way.Length());
        view->Play(Moment::Boost, delay);
        view->Lean(wave.MoveFromCenter ? way : Vector2(0, 1),
                   {wave.DistanceToMoveOffset.At(way.Length()), wave.seconds, wave.swings, wave.way}, delay);
        if (const auto* resting = one.Get<TimedGeneratorAddon>()) view->BoostClock(*resting);
        break;
    }
    }
}

void BoardView::Remove(ObjectLogic& one, const Departure& departure) {
    ObjectView* const view = ViewOf(one);
    items.erase(one.RuntimeId);
    if (!view) return;
    view->SetHighlighted(false);
    view->StopTravelling();
    const Vector2 place = view->Object().LocalPosition().XY();
    switch (departure.way) {
    case Departure::Way::Merged: {
        const Dodi::TweenConfig& way = animations->MergeSourceMove;
        view->Travel(way.MoveLocal(view->Object(), Raised(departure.to->Center())));
        return view->Leave(Moment::Swallow, std::max(way.Time() - animations->At(Moment::Swallow).seconds, 0.0f),
                           [this] {
                               if (control) control->SelectBubbled();
                           });
    }
    case Departure::Way::HandedIn:
        HandedIn.Raise(one, view->Object().Position());
        return DestroyWithPool(view->Object());
    case Departure::Way::BubbleBurst:
        view->BurstBubble();
        Play("BubbleBurst", place);
        return view->Leave(Moment::Expire);
    case Departure::Way::UsedUp:
        // Generators that don't recharge disappear without an effect.
        if (one.Get<RechargeAcceleratorAddon>()) Play("AcceleratorActivate", place);
        if (one.Get<TimedGeneratorAddon>()) Play("ItemDestroy", place);
        break;
    case Departure::Way::Deleted: break;
    }
    view->Leave();
}

void BoardView::Lean(const ObjectLogic& one, const ObjectLogic& towards) {
    ObjectView* const view = ViewOf(one);
    if (!view || !one.Cell || !towards.Cell) return;
    view->Lean(towards.Cell->Center() - one.Cell->Center(), animations->Hint);
    view->Play(Moment::Hint);
    if (one.Cell->ChildBlocker)
        if (const auto& web = blockers[one.Cell]) {
            web->Play(Moment::Flutter);
            web->Lean(towards.Cell->Center() - one.Cell->Center(), animations->HintBlocker);
        }
}

Engine::SceneObject* BoardView::BeginEffect(std::string_view name, Vector2 place, float strength) {
    const Engine::SceneObject* const found = name.empty() ? nullptr : effects->FindChild(name);
    if (!found) return nullptr;
    Engine::SceneObject& played = pool->GetObject(*found, Object());
    played.SetLocalPosition(Raised(place));
    for (auto* part : played.GetAllBelow<Engine::ParticleEffect>()) {
        auto bursts = part->bursts;
        for (auto& burst : bursts)
            if (burst.count > 1) burst.count = Base::Round(static_cast<float>(burst.count) * strength);
        if (strength != 1) Puzzle::Match3::SetUntilPooled(played, part->bursts, bursts);
        part->Play(false);
    }
    return &played;
}

void BoardView::Play(std::string_view effect, Vector2 place, float strength) {
    if (auto* played = BeginEffect(effect, place, strength))
        pool->Object().GetOrAdd<Puzzle::Match3::EffectAwaiter>().PutFx(*played);
}

void BoardView::PlayOver(const BlockerLogic& one) {
    if (lasting.contains(&one.Cell)) return;
    const auto& look = one.Config.GetSkinsData(one.Stage(), board->Config.SkinType);
    if (auto* played = BeginEffect(look.highlightStarFx, one.Cell.Center())) lasting[&one.Cell] = played;
}

void BoardView::EndOver(const CellLogic& cell) {
    const auto ended = std::exchange(lasting[&cell], nullptr);
    lasting.erase(&cell);
    if (ended) DestroyWithPool(*ended);
}

void BoardView::Select(const ObjectLogic* one) {
    // During the main tutorial, the selection is not shown.
    const bool isSeen = one && one->Cell && board->IsMainTutorialCompleted;
    const Vector3 place = isSeen ? Vector3(one->Cell->Center(), 6) : Vector3();
    if (isSeen && selection->IsActive() && selection->LocalPosition() == place) return;
    selection->SetActive(isSeen);
    if (!isSeen) return;
    selection->SetLocalPosition(place);
    if (auto* animator = selection->Get<Engine::Animator>()) animator->SetTrigger("Show");
}

void BoardView::UpdateHighlighting(const std::vector<const CellLogic*>& cells) {
    const auto fade = [&how = animations->OrderedMarkFade](Engine::SpriteRenderer& sprite, float alpha) {
        return how.Run(Engine::FadeTo(sprite, alpha, how.duration));
    };
    for (auto& [cell, old] : marks)
        if (std::ranges::find(cells, cell) == cells.end()) {
            fade(*old, 0).OnComplete([old = old] { DestroyWithPool(old->Object()); });
        }
    std::erase_if(marks, [&](auto& entry) { return std::ranges::find(cells, entry.first) == cells.end(); });
    for (const CellLogic* cell : cells) {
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

void BoardView::AddBlocker(const BlockerLogic& one) {
    BlockerView& view =
        Make(OwnView(ownBlockers, one.StageConfig().view, *blocker), CellOffset::BlockerPlace(one.Cell));
    blockers[&one.Cell] = &view;
    view.Show(one);
}

void BoardView::ChangeBlocker(const BlockerLogic& one, int oldStage) {
    if (const auto& old = blockers[&one.Cell]) {
        if (!old->HasAnimations()) Engine::Log::Error("BAD BLOCKER ANIAMTION ");
        if (one.IsBeingOpened()) old->PlayUnlockAnimation();
        old->SetRaised(true);
        old->Leave(Moment::Crumble);
    }
    blockers.erase(&one.Cell);
    const auto& look = one.Config.GetSkinsData(oldStage, board->Config.SkinType);
    const auto& stages = one.Config.Stages;
    if (std::size_t(oldStage) < stages.size()) Broken.Raise(stages[std::size_t(oldStage)]);
    Play(look.destroyFx, one.Cell.Center());
    if (one.IsBeingOpened()) Play(look.getOffStarFx, one.Cell.Center());
    if (!one.IsHighlighted()) EndOver(one.Cell);
    if (one.Stage() >= 0) {
        AddBlocker(one);
        if (!one.IsHighlighted()) blockers[&one.Cell]->Play(Moment::Emerge); // a highlighted box plays Moment::Beg
    }
    if (one.Cell.ChildObject)
        if (ObjectView* view = ViewOf(*one.Cell.ChildObject))
            view->Play(one.Stage() >= 0 ? Moment::Emerge : Moment::Merge);
}

} // namespace MergeGame
