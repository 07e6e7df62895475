#include "match3/view/elements/ConveyorView.h"

#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"
#include "match3/rules/mechanisms/Conveyor.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"
#include "match3/view/pieces/Collecting.h"
#include "match3/view/pool/ObjectPool.h"

#include <algorithm>
#include <cmath>

namespace Puzzle::Match3 {

using Base::Vector3;

namespace {

Vector3 ToVector3(CellOffset offset) { return {static_cast<float>(offset.X), static_cast<float>(offset.Y)}; }

} // namespace

void ConveyorView::Describe(Base::Fields& f) {
    CellObjectView::Describe(f);
    f("belt", belt)("parcel", parcel)("grades", grades)("opened", opened)("gone", gone)("deathDelayMs", deathDelayMs);
}

const IConveyorCellObject& ConveyorView::Conveyor() const {
    return static_cast<const IConveyorCellObject&>(Observer());
}

Vector3 ConveyorView::PlaceOf(std::size_t segment) const { return ToVector3(Conveyor().Segments()[segment].Offset); }

void ConveyorView::OnInit() {
    CellObjectView::OnInit();
    isMoving = false;
    for (std::size_t i = 0; i < Conveyor().Segments().size(); ++i) {
        const CellOffset way = ToOffset(Conveyor().Segments()[i].Direction);
        Engine::SceneObject& piece = *PlayVFX(belt, nullptr, false);
        piece.SetLocalPosition(PlaceOf(i));
        piece.SetLocalEuler(
            {0, 0, std::atan2(static_cast<float>(way.Y), static_cast<float>(way.X)) * Base::RadiansToDegrees});
        pieces.emplace_back(&piece);
        parcels[Conveyor().Parcels()[i].Id] = {Node(PlayVFX(parcel, nullptr, false)), i};
    }
    ShowGrades();
    PlaceParcels();

    events += Conveyor().StartMove.Subscribe([this] {
        moved = 0;
        isMoving = true;
        PlayOwn("Activate");
    });
    events += Conveyor().StopMove.Subscribe([this] {
        isMoving = false;
        PlaceParcels();
    });
    events += Conveyor().Damaged.Subscribe([this](int segment) {
        ShowGrades();
        PlayOwn("Damage");
        if (Engine::SceneObject* effect = PlayVFX(opened, Object().Parent()))
            effect->SetLocalPosition(CellViewPosition() + PlaceOf(static_cast<std::size_t>(segment)));
    });
    events += Observer().Died.Subscribe(
        [this] { ActionScheduler.AddAction("destroy", DeltaTime(deathDelayMs), [this] { GoAway(); }); });
}

void ConveyorView::ShowGrades() {
    const int last = static_cast<int>(grades.size()) - 1;
    for (auto& [id, grade] : Conveyor().Parcels())
        if (last >= 0)
            parcels[id].View->GetBelow<Engine::SpriteRenderer>()->sprite =
                grades[static_cast<std::size_t>(std::clamp(grade, 0, last))];
}

void ConveyorView::PlaceParcels() {
    for (std::size_t i = 0; i < Conveyor().Parcels().size(); ++i) {
        Parcel& shown = parcels[Conveyor().Parcels()[i].Id];
        shown.Segment = i;
        shown.View->SetLocalPosition(PlaceOf(i));
        shown.View->SetLocalScale(Vector3::One);
    }
}

/// On an open belt the last parcel vanishes beyond its end, and comes back from before the first cell.
void ConveyorView::OnUpdate(DeltaTime dTime) {
    CellObjectView::OnUpdate(dTime);
    if (!isMoving) return;
    moved = std::min(moved + dTime.FloatSeconds() / Conveyor().MoveTime().FloatSeconds(), 1.0f);
    const auto& segments = Conveyor().Segments();
    for (auto& [id, shown] : parcels) {
        const bool leaves = shown.Segment + 1 == segments.size() && !Conveyor().IsLooped();
        const bool isBack = leaves && moved > 0.5f;
        const std::size_t from = isBack ? 0 : shown.Segment;
        const Vector3 way = ToVector3(ToOffset(segments[from].Direction));
        shown.View->SetLocalPosition(PlaceOf(from) + way * (isBack ? moved - 1 : moved));
        shown.View->SetLocalScale(Vector3::One * (leaves ? std::abs(1 - 2 * moved) : 1));
    }
}

void ConveyorView::Tap() { PlayOwn("Tap"); }

void ConveyorView::GoAway() {
    for (std::size_t i = 0; i < Conveyor().Segments().size(); ++i)
        if (Engine::SceneObject* effect = PlayVFX(gone, Object().Parent()))
            effect->SetLocalPosition(CellViewPosition() + PlaceOf(i));
    PlayOwn("Destroy");
    Game().Board().Destroy(Observer());
}

void ConveyorView::OnBeforeDestroy() {
    events.Clear();
    for (const Node& piece : std::exchange(pieces, {}))
        if (piece) DestroyWithPool(*piece);
    for (auto& [id, shown] : std::exchange(parcels, {}))
        if (shown.View) DestroyWithPool(*shown.View);
    CellObjectView::OnBeforeDestroy();
}

void GoalTokenView::BuildViewComponents(ViewComponents& components) {
    CellObjectView::BuildViewComponents(components);
    auto collect = std::make_unique<CollectViewComponent>(*this, false);
    collecting = collect.get();
    components.push_back(std::move(collect));
}

bool GoalTokenView::SmartDestroy() {
    if (collecting->CollectionInProgress()) return false;
    Destroy();
    return true;
}

} // namespace Puzzle::Match3
