/*
 * Builds one picture over several cells: a pooled piece for each cell of the kit, fillers where
 * four pieces meet, and a tile surface. OnInit() calls AddPieces() first, because ViewAt() and the
 * event handlers look pieces up by their offset from the main cell. Events of the kit then change
 * looks, play effects and, with `crumbles`, clear the parts one by one. `lastBroken` carries the
 * latest broken part to NextPieceOffset(), and `touched` carries the tapped cell to Tap().
 */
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
        const PartView& view = ViewAt(part.Offset);
        ShowHealth(view, part.Health);
        // With four looks, a part with health 3 or more counts as whole, as it shows the last
        // look. ShowHealth() has just switched the cracks off, so they may be switched on only
        // after it.
        const bool isWhole = part.Health + 1 >= static_cast<int>(looks.size());
        Base::Random& random = Engine::App().random;
        if (!isWhole || gapsSprites.empty() || random.Fraction() >= gapsChance) continue;
        Engine::SceneObject* cracks = view.Object->FindDescendant("Cracks");
        if (!cracks) continue;
        Engine::PartOf<Engine::SpriteRenderer>(*cracks).sprite = random.Pick(gapsSprites);
        cracks->SetLocalScale(Vector3::One * random.Float(minScaleGaps, maxScaleGaps));
        cracks->SetActive(true);
    }

    events += kit.Damaged.Subscribe([this](const IKit::Part& part) {
        ShowHealth(ViewAt(part.Offset), part.Health);
        ViewAt(part.Offset).Art->LaunchAnimation(AnimationMode::SetTrack, {"damage", 0, true});
        PlayInCell(part.Offset, damageFx);
        PlayOwn("Damage " + std::to_string(part.Health));
    });
    events += kit.Destroyed.Subscribe([this](const IKit::Part& part) {
        lastBroken = part.Offset;
        ShowHealth(ViewAt(part.Offset), 0);
        PlayInCell(part.Offset, breakFx);
        if (!crumbles) return;
        PlayInCell(part.Offset, damageFx);
        ViewAt(part.Offset).Object->SetActive(false);
        // A filler touches four cells, so it goes with the first of them that breaks. A broken
        // part at (1, 1) hides the fillers stored at (0, 0), (1, 0), (0, 1) and (1, 1), as far as
        // they exist.
        for (const PartView& view : fillers) {
            const int x = part.Offset.X - view.Offset.X, y = part.Offset.Y - view.Offset.Y;
            if (x >= 0 && x < 2 && y >= 0 && y < 2) view.Object->SetActive(false);
        }
        ActionScheduler.AddAction("ground " + std::to_string(part.Offset.X) + " " + std::to_string(part.Offset.Y),
                                  DeltaTime(delayDisableTileMs),
                                  [this, cell = OnSurface(part.Offset)] { surface->RemoveCell(cell); });
        PlayOwn("Destroy");
    });
    events += kit.Died.Subscribe([this] {
        for (const PartView& view : pieces) PlayInCell(view.Offset, endFx);
        // With `crumbles`, each part has played "Destroy" when it broke, so it is not played again
        // here. The view finishes only after the delay.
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
    std::vector<CellOffset> offsets{{}};
    for (const CellOffset part : Observer().SlavesOffsets()) offsets.push_back(part);
    lowerLeft = {};
    CellOffset upperRight;
    for (const CellOffset offset : offsets) {
        lowerLeft = {std::min(lowerLeft.X, offset.X), std::min(lowerLeft.Y, offset.Y)};
        upperRight = {std::max(upperRight.X, offset.X), std::max(upperRight.Y, offset.Y)};
    }
    // Pieces hang under `art`, which sits in the middle of the kit, so `middle` is taken off their
    // positions again. For offsets from (0, 0) to (2, 1) the middle is (1, 0.5), and the surface
    // is placed at (-1, -0.5) with 3 by 2 tiles.
    const Vector3 middle = (ToVector(lowerLeft) + ToVector(upperRight)) / 2;
    art->Object().SetLocalPosition(middle);
    surface->Object().SetLocalPosition(ToVector(lowerLeft) - middle);
    surface->UpdateConfiguration(upperRight.X - lowerLeft.X + 1, upperRight.Y - lowerLeft.Y + 1);
    surface->ClearMap();
    for (const CellOffset offset : offsets) {
        Engine::SceneObject& object = Context().ObjectPool().GetObject(*piece, art->Object());
        object.SetLocalPosition(ToVector(offset) - middle);
        pieces.push_back({offset, &object, object.GetBelow<IMeshAnimator>()});
        ShowHealth(pieces.back(), static_cast<int>(looks.size()));
        surface->OnTryChange(OnSurface(offset), true);
    }
    AddFillers();
}

void KitView::AddFillers() {
    if (!filler) return;
    const auto has = [this](CellOffset offset) {
        return std::ranges::find(pieces, offset, &PartView::Offset) != pieces.end();
    };
    for (const PartView& view : pieces) {
        // The filler is stored under the offset of the lower left of its four cells and sits half
        // a cell from it on both axes. A kit of 2 by 2 cells gets one filler, and one of 3 by 2
        // gets two.
        const CellOffset offset = view.Offset;
        if (!has(offset + CellOffset{1, 0}) || !has(offset + CellOffset{0, 1}) || !has(offset + CellOffset{1, 1}))
            continue;
        Engine::SceneObject& object = Context().ObjectPool().GetObject(*filler, art->Object());
        object.SetLocalPosition(view.Object->LocalPosition() + Vector3(0.5f, 0.5f));
        fillers.push_back({offset, &object, nullptr});
    }
}

// Animators are cleaned before their objects go back to the pool. Both lists are emptied, so that
// no pointers to returned objects remain.
void KitView::OnBeforeDestroy() {
    for (const PartView& view : pieces) {
        view.Art->CleanState();
        DestroyWithPool(*view.Object);
    }
    pieces.clear();
    for (const PartView& view : fillers) DestroyWithPool(*view.Object);
    fillers.clear();
    art->CleanState();
    CellObjectView::OnBeforeDestroy();
}

// The offset must be one that AddPieces() has added, since the result of the search is used
// directly.
KitView::PartView& KitView::ViewAt(CellOffset offset) { return *std::ranges::find(pieces, offset, &PartView::Offset); }

void KitView::ShowHealth(const PartView& view, int health) {
    if (auto* cracks = view.Object->FindDescendant("Cracks")) cracks->SetActive(false);
    // Health is the index of the look, and values above the last index share the last look: with
    // three looks, health 5 shows look 2. AddPieces() relies on this when it passes the number of
    // looks.
    const int lastIndex = static_cast<int>(looks.size()) - 1;
    if (lastIndex >= 0) // through a Ref, so that a template without a sprite causes an exception and no crash
        Engine::Ref(view.Object->GetBelow<Engine::SpriteRenderer>())->sprite =
            looks[static_cast<std::size_t>(std::clamp(health, 0, lastIndex))];
}

void KitView::PlayInCell(CellOffset offset, const Engine::Ref<Engine::SceneObject>& effect) {
    PlayBeside(effect, CellViewPosition() + ToVector(offset));
}

Vector3 KitView::NextPieceOffset() const { return ToVector(lastBroken); }

void KitView::Tap() {
    const auto& parts = static_cast<const IKit&>(Observer()).Parts();
    // A touched cell without a part counts as health 0: the kit still shakes and "Tap 0" is
    // played, but no piece plays its own animation.
    const auto part = std::ranges::find(parts, touched, &IKit::Part::Offset);
    const int health = part == parts.end() ? 0 : part->Health;
    ShakeInPlace(shakeData);
    for (const PartView& view : pieces) {
        PlayInCell(view.Offset, tapFx);
        if (view.Offset == touched && health > 0) view.Art->LaunchAnimation(AnimationMode::SetTrack, {"tap"});
    }
    PlayOwn("Tap " + std::to_string(health));
}

} // namespace Puzzle::Match3
