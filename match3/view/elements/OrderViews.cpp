/*
 * Keeps the shown number of missing pieces in step with the flights instead of the rules: a piece
 * counts only when it has landed. GetOverrideAnimationFactory() has to choose the flight of a
 * piece before SetAnimationDuration() adds it to the group. The latter schedules the landing,
 * which lowers the number and calls OnLanded(). The drill switches on with the last landing, but
 * its run is started by the event Complete of the rules.
 */
#include "match3/view/elements/OrderViews.h"

#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/particles/ParticleEffect.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"
#include "match3/rules/elements/ColorComponent.h"
#include "match3/rules/mechanisms/Drill.h"
#include "match3/rules/movement/Move.h"
#include "match3/view/animation/Vectors.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"
#include "match3/view/binding/ViewContext.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Puzzle::Match3 {

void OrderView::Describe(Base::Fields& f) {
    StateBasedCellObjectView::Describe(f);
    FIELDS(f, skins, tones, counter, landing, landed, delivery, counterDelayMs, deltaDurationRate);
}

const IOrderingElement& OrderView::Ordering() const { return static_cast<const IOrderingElement&>(Observer()); }

void OrderView::OnInit() {
    StateBasedCellObjectView::OnInit();
    // Must be filled before the first flight, because GetOverrideAnimationFactory() takes an index
    // modulo its size. With a rate step of 0.005, the third piece gets 0.01 more than the first.
    flights.assign(5, delivery);
    for (std::size_t i = 0; i < flights.size(); ++i)
        flights[i].durationRate += deltaDurationRate * static_cast<float>(i);
    inFlight = startedCount = 0;
    waiting.clear();
    ShowOrder();
    if (Context().IsEditor()) events += Ordering().GoalChanged.Subscribe([this] { ShowOrder(); });
}

void OrderView::ShowOrder() {
    ShowRemaining(Ordering().CurrentCount());
    // Colours beyond the list start again from its beginning: colour 7 with 5 skins takes skin 2.
    // Tone() falls back to white instead.
    if (HasBody() && !skins.empty())
        Body().sprite = skins[static_cast<std::size_t>(WantedColor().value_or(0)) % skins.size()];
}

std::optional<int> OrderView::WantedColor() const {
    const auto& goal = Ordering().Order().Goal;
    if (!goal || goal->CellObjectDatas().empty() || !goal->CellObjectDatas().front()) return std::nullopt;
    const auto color = goal->CellObjectDatas().front()->TryGetComponent<ColorCellObjectComponentData>();
    if (!color || color->Color.IsColorless()) return std::nullopt;
    return color->Color.ColorId();
}

Base::Color OrderView::Tone() const {
    const std::optional<int> color = WantedColor();
    const auto index = static_cast<std::size_t>(color.value_or(0));
    return color && index < tones.size() ? tones[index] : Base::Color::White;
}

const CollectTransformAnimationFactory* OrderView::GetOverrideAnimationFactory() const {
    // A new group starts when nothing is in the air. With 5 flights, the sixth piece of a group
    // takes the first flight again.
    return &flights[inFlight > 0 ? groupSize % flights.size() : 0];
}

void OrderView::SetAnimationDuration(const IEntityData&, DeltaTime duration) {
    groupSize = inFlight++ > 0 ? groupSize + 1 : 1;
    // The number in the name keeps overlapping landings apart. The target is fixed now, because
    // Landing() may return another object by the time the piece arrives.
    ActionScheduler.AddAction("land" + std::to_string(++startedCount), duration + DeltaTime(counterDelayMs),
                              [this, target = &Landing()] {
                                  // Both counts are lowered before OnLanded(), which may ask for
                                  // them and must not find this piece among the missing ones.
                                  --inFlight;
                                  PlayOwn("Collect");
                                  if (Engine::SceneObject* effect = PlayVFX(landed))
                                      effect->SetPosition(target->Position());
                                  ShowRemaining(remaining - 1);
                                  OnLanded(*target);
                              });
}

bool OrderView::ExpectsMore() const {
    // Entries stay in `waiting` after their piece is gone, so only those that haven't expired
    // count.
    return inFlight > 0 || std::ranges::any_of(waiting, [](const auto& piece) { return !piece.expired(); });
}

void OrderView::ShowRemaining(int count) {
    // A piece that lands after PlayRun() has set 0 would otherwise make the number negative.
    remaining = std::max(count, 0);
    if (counter) counter->SetText(std::to_string(remaining));
}

void OrderView::Tap() {
    if (remaining > 0) StateBasedCellObjectView::Tap();
}

// --- drill

void DrillView::Describe(Base::Fields& f) {
    OrderView::Describe(f);
    FIELDS(f, body, shade, chips, activateTimeOffsetMs);
}

void DrillView::OnInit() {
    OrderView::OnInit();
    const auto& drill = static_cast<const IDrillCellObject&>(Observer());
    // No distance is lower, so the first lit cell may lie behind the drill, at a negative
    // distance.
    litDistance = std::numeric_limits<int>::min();
    if (body) body->SetLocalEuler({0, 0, AngleOf(drill.Direction())});
    // The half turn to the left would otherwise leave the picture upside down.
    if (HasBody()) Body().flipY = drill.Direction() == Direction::Left;
    Landing().SetLocalPosition({});
    if (chips) {
        chips->Object().SetActive(false);
        chips->colorFrom = Tone();
    }
    events += drill.Complete.Subscribe([this](DeltaTime delay) {
        Sorter.SetActiveOn();
        // The offset is negative by default: a delay of 1000 ms starts the run after 700 ms.
        ActionScheduler.AddAction("start", delay + DeltaTime(activateTimeOffsetMs), [this] { PlayRun(); });
    });
}

/// Ignores taps when the last pieces are on their way.
void DrillView::Tap() {
    if (Ordering().CurrentCount() > 0) OrderView::Tap();
}

/// Switches the drill on with the last piece. It runs over the board a little later; see PlayRun().
void DrillView::OnLanded(Engine::SceneObject&) {
    // A piece that lands late must not interrupt the run.
    if (Art().IsPlaying(0, "work")) return;
    if (Remaining() > 0) return Play({"swallow", 0, true});
    Sorter.SetActiveOn();
    Play({"start"});
}

void DrillView::PlayRun() {
    ShowRemaining(0);
    Play({"work"});
    if (chips) chips->Object().SetActive(true);
    PlayOwn("Destroy");
}

/// Lights up the cells that the drill hits, which begin at the edge of the board behind it.
void DrillView::LightCellsTo(int distance) {
    const CellOffset step = ToOffset(static_cast<const IDrillCellObject&>(Observer()).Direction());
    for (litDistance = std::max(litDistance, distance - 1); litDistance < distance;) {
        ++litDistance;
        const Puzzle::CellPosition position = CellPosition() + step * litDistance;
        const Cell* cell = Game().Board().Observer().GetCell(position);
        if (cell && cell->IsActive()) GlowCell(position);
    }
}

/// Moves the drill with the cells that the rules hit, but never backwards from its start.
void DrillView::OnUpdate(DeltaTime dTime) {
    OrderView::OnUpdate(dTime);
    const Base::Vector3 direction = ToVector(static_cast<const IDrillCellObject&>(Observer()).Direction());
    // Progress along the direction of the drill, negative while the hits are still behind it. At
    // -2.4 the drill stays in its cell and LightCellsTo() gets -2; at 1.6 the drill stands 1.6
    // cells ahead and LightCellsTo() gets 2.
    const float distance = Dot(Base::Vector3(ToVector(Movement()->Offset())), direction);
    if (distance != 0) {
        Object().SetLocalPosition(CellViewPosition() + direction * std::max(distance, 0.0f));
        LightCellsTo(static_cast<int>(std::lround(distance)));
    }
    if (!shade || !HasBody()) return;
    shade->sprite = Body().sprite;
    shade->flipY = Body().flipY;
    shade->Object().SetPosition(Body().Object().Position() + Base::Vector3(0.03f, -0.08f));
}

} // namespace Puzzle::Match3
