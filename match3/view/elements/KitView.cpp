#include "match3/view/elements/KitView.h"

#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/PartOf.h"
#include "engine/scene/SceneObject.h"
#include "match3/rules/mechanisms/Kits.h"
#include "match3/rules/playing/Selection.h"
#include "match3/view/animation/Vectors.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/board/TilemapController.h"
#include "match3/view/pool/ObjectPool.h"

#include <algorithm>
#include <string>

namespace Puzzle::Match3 {

using Base::Vector3;

void KitView::Describe(Base::Fields& f) {
    CellObjectView::Describe(f);
    FIELDS(f, surface, art, piece, filler, looks, gapsSprites, gapsChance, minScaleGaps, maxScaleGaps, damageFx,
           breakFx, tapFx, endFx, crumbles, destroyDelayMs, delayDisableTileMs, shakeData);
}

void KitView::OnInit() {
    CellObjectView::OnInit();
    AddPieces();
    const auto& kit = static_cast<const IKit&>(Observer());
    for (const IKit::Part& part : kit.Parts()) {
        const Piece& at = At(part.Offset);
        ShowHealth(at, part.Health);
        const bool isWhole = part.Health + 1 >= static_cast<int>(looks.size());
        Base::Random& random = Engine::App().random;
        if (!isWhole || gapsSprites.empty() || random.Share() >= gapsChance) continue;
        Engine::SceneObject* cracked = at.Object->FindDescendant("Cracks");
        if (!cracked) continue;
        Engine::PartOf<Engine::SpriteRenderer>(*cracked).sprite = random.Pick(gapsSprites);
        cracked->SetLocalScale(Vector3::One * random.Real(minScaleGaps, maxScaleGaps));
        cracked->SetActive(true);
    }

    events += kit.Damaged.Subscribe([this](const IKit::Part& part) {
        ShowHealth(At(part.Offset), part.Health);
        At(part.Offset).Art->LaunchAnimation(AnimationMode::SetTrack, {"damage", 0, true});
        PlayInCell(part.Offset, damageFx);
        PlayOwn("Damage " + std::to_string(part.Health));
    });
    events += kit.Destroyed.Subscribe([this](const IKit::Part& part) {
        lastBroken = part.Offset;
        ShowHealth(At(part.Offset), 0);
        PlayInCell(part.Offset, breakFx);
        if (!crumbles) return;
        PlayInCell(part.Offset, damageFx);
        At(part.Offset).Object->SetActive(false);
        for (const Piece& at : fillers) {
            const int x = part.Offset.X - at.Place.X, y = part.Offset.Y - at.Place.Y;
            if (x >= 0 && x < 2 && y >= 0 && y < 2) at.Object->SetActive(false);
        }
        ActionScheduler.AddAction("ground " + std::to_string(part.Offset.X) + " " + std::to_string(part.Offset.Y),
                                  DeltaTime(delayDisableTileMs),
                                  [this, place = OnSurface(part.Offset)] { surface->TakeAway(place); });
        PlayOwn("Destroy");
    });
    events += kit.Died.Subscribe([this] {
        for (const Piece& at : pieces) PlayInCell(at.Place, endFx);
        ActionScheduler.AddAction("destroy", DeltaTime(destroyDelayMs), [this] {
            if (!crumbles) PlayOwn("Destroy");
            Finish();
        });
    });
    if (const auto* selection = Game().Board().Observer().GetComponent<ISelectionBoardComponent>())
        events +=
            selection->BeforeTap.Subscribe([this](Puzzle::CellPosition cell) { touched = cell - CellPosition(); });
}

void KitView::AddPieces() {
    std::vector<CellOffset> places{{}};
    for (const CellOffset part : Observer().SlavesOffsets()) places.push_back(part);
    low = {};
    CellOffset high;
    for (const CellOffset place : places) {
        low = {std::min(low.X, place.X), std::min(low.Y, place.Y)};
        high = {std::max(high.X, place.X), std::max(high.Y, place.Y)};
    }
    const Vector3 middle = (ToVector(low) + ToVector(high)) / 2;
    art->Object().SetLocalPosition(middle);
    surface->Object().SetLocalPosition(ToVector(low) - middle);
    surface->UpdateConfiguration(high.X - low.X + 1, high.Y - low.Y + 1);
    surface->ClearMap();
    for (const CellOffset place : places) {
        Engine::SceneObject& object = Context().ObjectPool().GetObject(*piece, art->Object());
        object.SetLocalPosition(ToVector(place) - middle);
        pieces.push_back({place, &object, object.GetBelow<IMeshAnimator>()});
        ShowHealth(pieces.back(), static_cast<int>(looks.size()));
        surface->OnTryChange(OnSurface(place), true);
    }
    AddFillers();
}

void KitView::AddFillers() {
    if (!filler) return;
    const auto has = [this](CellOffset place) {
        return std::ranges::find(pieces, place, &Piece::Place) != pieces.end();
    };
    for (const Piece& at : pieces) {
        const CellOffset place = at.Place;
        if (!has(place + CellOffset{1, 0}) || !has(place + CellOffset{0, 1}) || !has(place + CellOffset{1, 1}))
            continue;
        Engine::SceneObject& object = Context().ObjectPool().GetObject(*filler, art->Object());
        object.SetLocalPosition(at.Object->LocalPosition() + Vector3(0.5f, 0.5f));
        fillers.push_back({place, &object, nullptr});
    }
}

void KitView::OnBeforeDestroy() {
    for (const Piece& at : pieces) {
        at.Art->CleanState();
        DestroyWithPool(*at.Object);
    }
    pieces.clear();
    for (const Piece& at : fillers) DestroyWithPool(*at.Object);
    fillers.clear();
    art->CleanState();
    CellObjectView::OnBeforeDestroy();
}

KitView::Piece& KitView::At(CellOffset place) { return *std::ranges::find(pieces, place, &Piece::Place); }

void KitView::ShowHealth(const Piece& at, int health) {
    if (auto* cracked = at.Object->FindDescendant("Cracks")) cracked->SetActive(false);
    const int last = static_cast<int>(looks.size()) - 1;
    if (last >= 0)
        Engine::Ref(at.Object->GetBelow<Engine::SpriteRenderer>())->sprite =
            looks[static_cast<std::size_t>(std::clamp(health, 0, last))];
}

void KitView::PlayInCell(CellOffset place, const Engine::Ref<Engine::SceneObject>& effect) {
    PlayBeside(effect, CellViewPosition() + ToVector(place));
}

Vector3 KitView::GoalPlace() const { return ToVector(lastBroken); }

void KitView::Tap() {
    const auto& parts = static_cast<const IKit&>(Observer()).Parts();
    const auto part = std::ranges::find(parts, touched, &IKit::Part::Offset);
    const int health = part == parts.end() ? 0 : part->Health;
    ShakeInPlace(shakeData);
    for (const Piece& at : pieces) {
        PlayInCell(at.Place, tapFx);
        if (at.Place == touched && health > 0) at.Art->LaunchAnimation(AnimationMode::SetTrack, {"tap"});
    }
    PlayOwn("Tap " + std::to_string(health));
}

} // namespace Puzzle::Match3
