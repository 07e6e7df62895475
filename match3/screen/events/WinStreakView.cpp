/*
 * Carries bonus pieces from a box at the lower edge of the screen to their cells, driven by events
 * of the rules. PrepareBoosters fills the box, SpawnStart brings it in, ReplaceObjectStarted sends
 * off one piece by its index, ReplaceObjectFinished bounces the new piece on the board, and
 * SpawnEnd lets the box leave. `pieces` owns the icons that are still on the box; a piece that
 * leaves is handed to `flights`, and its entry becomes null so that the indices of the others stay
 * valid. OnUpdate moves both the flights and the box.
 */
#include "match3/screen/events/WinStreakView.h"

#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"
#include "match3/view/animation/DefaultAnimations.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/IconFactory.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/board/MainCamera.h"
#include "match3/view/pieces/CellObjectView.h"
#include "match3/view/pieces/ObjectIconFactory.h"
#include "match3/view/pool/ObjectPool.h"

#include <algorithm>

namespace Puzzle::Match3 {

using Base::Vector3;

void WinStreakView::Describe(Base::Fields& f) {
    FIELDS(f, box, front, looks, levelText, piece, arrival, place, staysSeconds, flyToPositionOffset, delaySpawnVfxMs,
           delayEnableBoostersMs, pieceOffset, bonusXShift, bonusXMaxCount, flights);
    f.Action<&WinStreakView::PlayAnimation>("PlayAnimation", this);
}

void WinStreakView::OnInit() {
    box->SetActive(false);
    modelEvents +=
        Rule().PrepareBoosters.Subscribe([this](auto& bonusPieces, int level) { Prepare(bonusPieces, level); });
    modelEvents += Rule().SpawnStart.Subscribe([this] { ShowBox(); });
    modelEvents += Rule().ReplaceObjectStarted.Subscribe(
        [this](const Cell& cell, int index, DeltaTime duration) { SendPiece(cell, index, duration); });
    modelEvents += Rule().ReplaceObjectFinished.Subscribe([this](const ICellObject& object) { PlayLanding(object); });
    modelEvents += Rule().SpawnEnd.Subscribe([this] { HideBox(); });
}

// The point is converted from the camera's viewport through the world into local space, and its z
// is dropped so that the box stays in the plane of this object. Without a main camera, the origin
// of the world takes the place of the screen's edge.
Vector3 WinStreakView::ScreenBottom() const {
    const auto* main = MainCamera::Instance();
    const Vector3 edge = main ? main->Camera().ViewportToWorld({0.5f, 0, 0}) : Vector3();
    const Vector3 local = Object().WorldToLocal(edge);
    return {local.x, local.y, 0};
}

// Starts with Clear, so that icons of an earlier filling do not pile up. The icons added here
// follow the order of `bonusPieces`, which is the order that the index in SendPiece refers to.
void WinStreakView::Prepare(const IWinStreakBoardComponent::Pieces& bonusPieces, int level) {
    Clear();
    levelText->SetText(std::to_string(level));
    // Levels below 1 use the first picture, and levels beyond the list use the last: with 5
    // pictures, level 0 gives index 0, level 3 index 2 and level 9 index 4. The list needs at
    // least one picture, since `at` throws otherwise.
    front->sprite = looks.at(std::min(static_cast<std::size_t>(std::max(level, 1)), looks.size()) - 1);
    auto* icons = Context().GetCustomObject<IObjectIconFactory>();
    const int placeCount = std::max(bonusXMaxCount, 1);
    for (int i = 0; i < static_cast<int>(bonusPieces.size()); ++i) {
        // The first pieces take the places in order, and further ones share a random place. With 3
        // places and a shift of 0.4, the first three stand at x = 0, -0.4 and 0.4 from
        // `pieceOffset`.
        const int placeIndex = i < placeCount ? i : Engine::App().random.Integer(0, placeCount);
        // The places 0, 1, 2, 3, 4 … are in the columns 0, -1, 1, -3, 3 …
        const int column = placeIndex % 2 ? -placeIndex : std::max(placeIndex - 1, 0);
        Engine::SceneObject& icon = Context().ObjectPool().GetObject(piece->Object(), *box);
        icon.SetLocalPosition(pieceOffset + Vector3(static_cast<float>(column) * bonusXShift, 0));
        icon.SetAsFirstSibling(); // the first piece, in the middle, lies in front
        if (icons)
            ShowIcon(*icon.Get<Engine::SpriteRenderer>(),
                     icons->ConstructIcon(*bonusPieces[static_cast<std::size_t>(i)]));
        pieces.emplace_back(&icon);
    }
}

void WinStreakView::HidePieces() const {
    // Entries are null for pieces that have already been sent, here and in the other loops over
    // `pieces`.
    for (auto& icon : pieces)
        if (icon) icon->SetActive(false);
}

void WinStreakView::ShowBox() {
    // A departure that is still pending would hide the box while it appears again. HideBox uses
    // the same name for both of its stages, so this one call covers either.
    ActionScheduler.RemoveAction("out");
    HidePieces();
    box->SetActive(true);
    MoveBox(MakeAppearance());
    ActionScheduler.AddAction("pieces", DeltaTime(delayEnableBoostersMs), [this] {
        for (auto& icon : pieces) {
            // A piece may have been sent before this delayed action runs.
            if (!icon) continue;
            icon->SetActive(true);
            Engine::PopIn(*icon, 0.3f, piece->Object().LocalScale().x).TieTo(*icon);
        }
    });
    ActionScheduler.AddAction("arrival", DeltaTime(delaySpawnVfxMs), [this] {
        arrival->SetActive(false); // restarts the effect
        arrival->SetActive(true);
    });
    Context().Play("WinStreakIn");
}

void WinStreakView::PlayAnimation() {
    front->sprite = looks.at(0);
    box->SetActive(true);
    MoveBox(std::make_shared<RepeatedAnimation>(MakeAppearance()));
}

// The box starts as far below the edge as it ends above it. With the edge at y = -5 and a `place`
// of 1.7, it rises from -6.7 to -3.3; HideBox takes it back to -6.7.
Animation WinStreakView::MakeAppearance() const {
    const Vector3 edge = ScreenBottom();
    return Context().Animations->streakShow.Construct(edge - place, edge + place);
}

void WinStreakView::MoveBox(Animation animation) {
    boxMove = std::move(animation);
    boxTime = Time();
    // Applies the first pose at once, so that the box is not seen at its former position until the
    // next update.
    box->SetLocalPosition(boxMove->GetTransform(boxTime).translate);
}

// An index outside the list, or one whose piece has already left, is ignored.
void WinStreakView::SendPiece(const Cell& cell, int index, DeltaTime duration) {
    const auto i = static_cast<std::size_t>(index);
    if (i >= pieces.size() || !pieces[i]) return;
    // From here on, `flights` returns the piece to the pool. The null entry keeps HidePieces and
    // Clear from touching it a second time.
    Engine::SceneObject& flying = *std::exchange(pieces[i], nullptr);
    // The steps are in the space of the board, so the piece has to change its parent before its
    // local position and scale are read. Keeping the world pose avoids a visible jump.
    flying.SetParent(&Owner().Object(), Engine::Keep::World);
    auto steps = MakeFlightSteps(flying.LocalPosition(), flying.LocalScale().x, cell);
    // CellFlights multiplies the scale of each step by the scale it finds in Add, and the jump
    // already begins at the old size. Without this reset, a piece of size 0.5 would start at 0.5 *
    // 0.5 = 0.25. The size must therefore be read first.
    flying.SetLocalScale(Vector3::One);
    // Step 1 is the arc, so the trail stays hidden during the jump.
    flights.Add(Context(), flying, {}, std::move(steps), duration, 1);
    Context().Play("WinStreakSpawn");
}

/// Returns the animations of a piece, one after the other: it jumps while it takes the size of pieces on the board,
/// flies in an arc to a point above its cell, and drops.
CellFlights::Steps WinStreakView::MakeFlightSteps(Vector3 from, float size, const Cell& cell) const {
    const DefaultAnimations& animations = *Context().Animations;
    const Vector3 to = Owner().CellPositionToViewPosition(cell.Position()), above = to + flyToPositionOffset,
                  jumpTop = from + Vector3(0, 1);
    auto jump = animations.streakJump;
    // Replaces the scale curve in a local copy of the factory, because the size on the box differs
    // from piece to piece while the size at the end is always 1.
    jump.curves.scale[0] = Base::Curve({{0, size}, {1, 1}});
    jump.curves.unifyScaleByX = true;
    const DeltaTime flightDuration = animations.streakFlight.Duration(), dropDuration(80);
    // Each step begins where the one before ends. The drop follows t * t and so gains speed: with
    // an offset of 2, the piece has fallen 0.5 at t = 0.5 and the full 2 at t = 1.
    return {jump.Construct(from, jumpTop),
            animations.streakFlight.Construct({jumpTop.x, jumpTop.y}, {above.x, above.y}, flightDuration),
            MakeAnimation(dropDuration, [=](float t) { return TransformPose{above + (to - above) * (t * t)}; })};
}

void WinStreakView::PlayLanding(const ICellObject& object) const {
    if (auto* view = Owner().FindView<CellObjectView>(&object)) view->PlayBounce(Context().Animations->boosterSpawn);
}

void WinStreakView::HideBox() {
    ActionScheduler.AddAction("out", DeltaTime::FromSeconds(staysSeconds), [this] {
        Context().Play("WinStreakOut");
        HidePieces();
        MoveBox(Context().Animations->streakHide.Construct(box->LocalPosition(), ScreenBottom() - place));
        // The duration is that of the departure, since MoveBox has just replaced `boxMove`.
        ActionScheduler.AddAction("out", boxMove->Duration(), [this] { box->SetActive(false); });
    });
}

void WinStreakView::OnUpdate(DeltaTime dTime) {
    BoardComponentView::OnUpdate(dTime);
    flights.Update(Context(), dTime);
    if (!boxMove) return;
    boxTime += dTime;
    const DeltaTime duration = boxMove->Duration();
    const bool isOver = boxTime.Milliseconds >= duration.Milliseconds();
    // The last frame usually overshoots the end, so the pose at the exact duration is used and the
    // box stops precisely at its goal.
    box->SetLocalPosition(boxMove->GetTransform(isOver ? Time() + duration : boxTime).translate);
    if (isOver) boxMove = nullptr;
}

// Returns both the pieces on the box and those in flight to the pool, without any effects of
// landing.
void WinStreakView::Clear() {
    for (auto& icon : pieces)
        if (icon) DestroyWithPool(*icon);
    pieces.clear();
    flights.Clear();
}

void WinStreakView::OnBeforeDestroy() {
    boxMove = nullptr;
    Clear();
    BoardComponentView::OnBeforeDestroy();
}

} // namespace Puzzle::Match3
