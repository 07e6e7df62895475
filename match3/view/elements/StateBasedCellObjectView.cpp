#include "match3/view/elements/StateBasedCellObjectView.h"

#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/drawing/Sprite.h"
#include "engine/drawing/SpriteRenderer.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"
#include "match3/rules/board/Handling.h"
#include "match3/rules/elements/Appear.h"
#include "match3/rules/elements/CellParameters.h"
#include "match3/rules/elements/Health.h"
#include "match3/view/binding/BoardViewBinding.h"
#include "match3/view/binding/GameViewBinding.h"
#include "match3/view/binding/ViewContext.h"
#include "match3/view/pieces/Collecting.h"

#include <algorithm>

namespace Puzzle::Match3 {

void GradeData::Describe(Base::Fields& f) { FIELDS(f, sprite, variants, damageFx, idle, tap, damage); }

void StateBasedCellObjectView::Describe(Base::Fields& f) {
    CellObjectView::Describe(f);
    FIELDS(f, grades, art, sprite, showsEachHit, canHide, ignoresBoardMask, standsFirm, tapFx, fliesToGoal, collected,
           below, healthText, glint, pastimes, flightFx, arrival, arrived, countsAtOnce);
}

void StateBasedCellObjectView::BuildViewComponents(ViewComponents& components) {
    CellObjectView::BuildViewComponents(components);
    auto collect = std::make_unique<CollectViewComponent>(*this, /*hasOwnEnd*/ !arrival.clipName.empty());
    collecting = collect.get();
    components.push_back(std::move(collect));
}

void StateBasedCellObjectView::OnFirstInit() {
    CellObjectView::OnFirstInit();
    if (grades.empty()) grades.emplace_back();
}

void StateBasedCellObjectView::OnInit() {
    CellObjectView::OnInit();
    state = State::Resting;
    healthsAhead.clear();
    lastDamage.reset();
    healthComponent = Observer().GetComponent<IHealthCellObjectComponent>();
    health = Health();
    if (healthComponent)
        events +=
            healthComponent->DamageApplied.Subscribe([this](const auto&, const Damage& damage) { ShowHit(damage); });
    events += art->OnAnimationFinished.Subscribe([this](auto&&...) { OnAnimationFinished(); });
    if (!arrival.clipName.empty()) events += collecting->OnCollectAfter.Subscribe([this] { OnCollected(); });
    if (countsAtOnce)
        events += Observer().Died.Subscribe([this] {
            SetCounted();
            PlayShared("CollectFinished");
        });
    nextTap = Time();
    variant = static_cast<std::size_t>(Engine::App().random.Whole(0, 1 << 16));
    ShowGrade();
    Play(RestingAnimation());
    WaitToAppear();
    if (glint) Context().Inaction().AddObject(Observer().Class(), *this);
}

bool StateBasedCellObjectView::CanSelect() const {
    const Cell* cell = Observer().Owner();
    const auto* parameters = cell ? cell->GetComponent<IParametersComponent>() : nullptr;
    return parameters && parameters->FindTopObject<TapableFeatureParameter>() == &Observer();
}

void StateBasedCellObjectView::Activate() {
    if (IsAtRest()) PlayVFX(glint);
}

void StateBasedCellObjectView::StopGlinting() {
    if (glint) Context().Inaction().RemoveObject(Observer().Class(), *this);
}

void StateBasedCellObjectView::WaitToAppear() {
    const auto* appear = Observer().GetComponent<IAppearCellObjectComponent>();
    if (!appear || !appear->IsNeedAppear()) return;
    state = State::Hidden;
    Play({"hidden"});
    events += appear->StartAppear.Subscribe([this](auto&&...) {
        state = State::Appearing;
        Play({"appear"});
    });
}

void StateBasedCellObjectView::OnBeforeDestroy() {
    StopGlinting();
    Release(shownFlightFx);
    art->CleanState();
    CellObjectView::OnBeforeDestroy();
}

const GradeData& StateBasedCellObjectView::GradeOf(int ofHealth) const {
    const int last = static_cast<int>(grades.size()) - 1;
    return grades[static_cast<std::size_t>(std::clamp(ofHealth - 1, 0, last))];
}

bool StateBasedCellObjectView::ShowsLastHit() const { return state == State::Damaged && healthsAhead.front() < 1; }

const GradeData& StateBasedCellObjectView::CurrentGrade() const { return GradeOf(ShowsLastHit() ? 1 : health); }

/// Some bear several hits with their worst look: they burst only at the last one.
const GradeData& StateBasedCellObjectView::GradeOfHit() const {
    return ShowsLastHit() || !grades.front().damageFx ? CurrentGrade() : GradeOf(std::max(health, 2));
}

const MeshAnimation& StateBasedCellObjectView::RestingAnimation() const {
    if (pastimes.empty()) return CurrentGrade().idle;
    return pastimes[static_cast<std::size_t>(Engine::App().random.Whole(0, static_cast<int>(pastimes.size())))];
}

void StateBasedCellObjectView::ShowGrade() {
    const auto lookOf = [this](const GradeData& grade) {
        const std::size_t which = variant % (grade.variants.size() + 1);
        return which ? grade.variants[which - 1] : grade.sprite;
    };
    if (const auto look = lookOf(CurrentGrade()); look && sprite) sprite->sprite = look;
    if (below) {
        const auto next = static_cast<std::size_t>(health - 2);
        below->sprite = health > 1 && next < grades.size() ? lookOf(grades[next]) : nullptr;
    }
    ShowHealth();
    Replace();
}

void StateBasedCellObjectView::ShowHealth() {
    if (healthText) healthText->SetText(Health() > 0 ? std::to_string(Health()) : "");
}

void StateBasedCellObjectView::Tap() {
    if (tapFx) return TapInPlace();
    if (!IsAtRest() && !(state == State::Tapped && CurrentGrade().tap.isRestartAvailable)) return;
    state = State::Tapped;
    Sorter.SetTapAnimationOn();
    Play(CurrentGrade().tap);
    PlayOwn("Tap " + std::to_string(Health()));
}

void StateBasedCellObjectView::WindShake() {
    if (!IsAtRest()) return;
    state = State::Tapped;
    Play({"shake"});
}

void StateBasedCellObjectView::FailSwap(Direction direction) {
    if (!standsFirm) CellObjectView::FailSwap(direction);
}

void StateBasedCellObjectView::TapInPlace() {
    constexpr DeltaTime pause(1000);
    const Time now = Game().Observer().CurrentTime();
    if (state != State::Resting || now <= nextTap) return;
    nextTap = now + pause;
    PlayBeside(tapFx, CellViewPosition());
    PlayOwn("Tap " + std::to_string(Health()));
}

int StateBasedCellObjectView::Health() const { return healthComponent ? healthComponent->Health() : 0; }

void StateBasedCellObjectView::CatchUp() {
    if (state == State::Damaged || state == State::Leaving) return;
    health = Health();
    ShowGrade();
    if (state == State::Tapped) return OnAnimationFinished(); // the new look ends that
    if (IsAtRest()) Play(RestingAnimation());
}

void StateBasedCellObjectView::ShowHit(const Damage& damage) {
    if (state == State::Leaving) return;
    lastDamage = damage;
    ShowHealth();
    if (!showsEachHit) healthsAhead.clear();
    healthsAhead.push_back(Health());
    if (state == State::Resting || !showsEachHit) Continue();
}

void StateBasedCellObjectView::Continue() {
    if (healthsAhead.empty()) return Play(RestingAnimation());
    state = State::Damaged;
    Play(DamageAnimation());
    PlayOwn("Damage " + std::to_string(healthsAhead.front()));
    if (Engine::SceneObject* effect = PlayVFX(GradeOfHit().damageFx, Object().Parent()))
        effect->SetPosition(art->Object().Position()); // the middle of large ones
}

void StateBasedCellObjectView::OnAnimationFinished() {
    Sorter.SetTapAnimationOff();
    if (state == State::Leaving) return;
    if (std::exchange(state, State::Resting) == State::Damaged) {
        health = showsEachHit ? healthsAhead.front() : Health();
        healthsAhead.erase(healthsAhead.begin());
        if (health < 1) {
            state = State::Leaving;
            healthsAhead.clear();
            FatalDamageReceived();
            PlayOwn("Destroy");
            return;
        }
        art->CleanState(); // the hit may have peeled it off
        ShowGrade();
        DamageApplyFinished();
    }
    Continue();
}

void StateBasedCellObjectView::OnCollected() {
    constexpr DeltaTime Pause(100);
    SetCounted();
    PlayShared("CollectFinished");
    Release(shownFlightFx);
    if (arrived && sprite) sprite->sprite = arrived;
    Play(arrival);
    ActionScheduler.AddAction("collected", art->Length(arrival.clipName) + Pause, [this] { Finish(); });
}

void StateBasedCellObjectView::FatalDamageReceived() {
    if (!fliesToGoal || !collecting->CanCollect()) return Finish();
    art->CleanState();
    if (below) below->sprite = nullptr;
    if (const auto& look = collected ? collected : grades.back().sprite; look && sprite) sprite->sprite = look;
    if (art->Length("collect") > DeltaTime::Zero) Play({"collect"});
    shownFlightFx = PlayVFX(flightFx, &art->Object(), false);
    collecting->DoCollect(&lastDamage->Inflictor);
}

bool StateBasedCellObjectView::IsEnding() const {
    if (state == State::Leaving || std::ranges::any_of(healthsAhead, [](int ahead) { return ahead < 1; })) return true;
    return !showsEachHit && !healthsAhead.empty() && Health() < 1; // it looks at what the rules say then
}

bool StateBasedCellObjectView::SmartDestroy() {
    StopGlinting();
    if (!IsEnding()) {
        Destroy();
        return true;
    }
    if (state == State::Hidden) Continue(); // the rules will not let it appear any more
    return false;
}

} // namespace Puzzle::Match3
