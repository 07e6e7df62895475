/*
 * Fills a strip with reward cells, moves it a little each frame and, on request, brings a chosen
 * prize to rest below a swinging pin. SpinRoulette() and Approach() steer through `speed` and
 * `state`, while Update() turns the speed into a distance and Scroll() adds it to both the strip
 * and `offset`, from which the routines read their progress. SetRewards() has to come before a
 * spin, and again before the next one, because nothing else leads back to Rest.
 */
#include "ui/shop/BankRoulette.h"

#include "engine/app/Application.h"
#include "engine/drawing/Material.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/sound/Haptics.h"
#include "engine/time/Clock.h"
#include "engine/ui/Ui.h"
#include "ui/rewards/RewardViewConfig.h"
#include "ui/widgets/TimeStringBuilder.h"
#include "widgets/Effects.h"

#include <cmath>

namespace Dodi {

using Base::Vector3;
using Engine::App;

/// The speeds of the last cells grow with the length of the strip. On a shorter one it would creep without a tick.
constexpr std::size_t MinCells = 16;

static float Delta() { return App().clock.Delta(); }

// --- RoulettePinControl

void RoulettePinControl::Describe(Base::Fields& f) {
    FIELDS(f, minRate, punchTime, restoreTime, angleFactor, maxAngle);
}

void RoulettePinControl::Update() { rotateTimer -= Delta(); }

void RoulettePinControl::Punch(float speed) {
    if (rotateTimer > 0 || speed <= 0) return;
    // The pause between swings shrinks with the speed, down to `minRate`: 0.136 s at speed 1, and
    // 0.05 s from about 2.7 on. Calls during the pause are ignored, so Update() can call this each
    // frame.
    rotateTimer = std::max(minRate, 0.136f / speed);
    // Both angles are negative, so the larger one is the smaller swing: speed 2 gives -30 degrees,
    // while speed 12 would give -180 and stops at -60.
    const float angle = std::max(maxAngle, std::max(speed, 1.0f) * angleFactor);
    // A swing takes 0.15 s, longer than the shortest pause, so the last one may still be turning
    // the pin.
    pinPunch.Kill();
    pinPunch = Engine::NewSequence();
    pinPunch.Append(Engine::TurnLocalTo(Object(), Base::Quaternion::Euler({0, 0, angle}), punchTime));
    pinPunch.Append(Engine::TurnLocalTo(Object(), {}, restoreTime));
    pinPunch.TieTo(Object());
}

// A killed swing can leave the pin at an angle, so it is also set straight here.
void RoulettePinControl::ResetControl() {
    pinPunch.Kill();
    rotateTimer = 0;
    Object().SetLocalEuler({});
}

// --- BankRoulette

void BankRoulette::Describe(Base::Fields& f) {
    FIELDS(f, strip, pinControl, blurEffect, timerRoot, timer, watchButton, allButton, rewardSample, rewardGoldSample,
           rewardViewConfig, rewardFx, restingScrollSpeed, activeScrollSpeed, blurPower, accelerationScrollSpeed,
           slowdownScrollSpeed, roulettePlayTime);
}

void BankRoulette::Created() {
    for (const auto& button : {watchButton, allButton})
        connections += button->Clicked.Subscribe([this] {
            // Both buttons ask for the ad, but `allButton` raises nothing while `watchButton` is
            // hidden, such as during a cooldown.
            if (IsAvailableToPlay() && watchButton->Object().IsActive()) OnWatchPressed.Raise();
        });
    speed = restingScrollSpeed;
}

static std::shared_ptr<RewardView> SpecialTemplateOf(const RewardViewConfig* config, const BankRoulette::Prize& prize) {
    if (!config) return nullptr;
    // A template for the special view goes before one for the reward. On null, SetRewards() takes
    // one of its two samples.
    const std::string special = config->TryGetRewardItemTemplate(prize.specialViewId);
    return App().content.Load<RewardView>(special.empty() ? config->TryGetRewardItemTemplate(prize.reward) : special);
}

/// Repeats the prizes until they fill the strip.
void BankRoulette::SetRewards(std::span<const Prize> prizes) {
    strip->Dispose();
    cells.clear();
    state = RouletteState::Rest; // even if it was left while it was spinning
    speed = restingScrollSpeed;
    pinControl->ResetControl();
    prizeCount = prizes.size();
    // Only whole rounds are added, so 6 prizes give 18 cells. SpinRoulette() needs this: cell n
    // then holds prize n % prizeCount, also where the strip starts again.
    while (!prizes.empty() && cells.size() < MinCells)
        for (const Prize& prize : prizes) {
            const auto specialTemplate = SpecialTemplateOf(rewardViewConfig.get(), prize);
            const RewardView& original = specialTemplate               ? *specialTemplate
                                         : prize.specialViewId.empty() ? *rewardSample
                                                                       : *rewardGoldSample;
            auto& cell = Engine::Copy(original, &strip->Content()->Object());
            cell.Show(prize.reward);
            cells.emplace_back(&cell);
        }
    Engine::Ui::LayOut(strip->Object());
    strip->SetPosition(Engine::Axis::Horizontal, 0.5f);
    strip->Initialize();
}

// Needs at least one cell. With 18 cells of which 5 are visible it returns 13; the lower limit of
// 1 keeps the division in Update() valid.
float BankRoulette::ScrollRange() const {
    const float visibleCells = strip->Viewport().Width() / strip->GetSize(cells.front()->Object());
    return std::max(static_cast<float>(cells.size()) - visibleCells, 1.0f);
}

void BankRoulette::Scroll(float distance) {
    // The rounded number changes halfway between two cells, so a step from 3.4 to 3.6 ticks once.
    const float lastCell = std::round(offset);
    offset += distance;
    if (!IsAvailableToPlay() && std::round(offset) != lastCell) PlaySound("ui_meta_roulette_tick");
    strip->ScrollBy(distance * strip->GetSize(cells.front()->Object()));
    if (!blurEffect) return;
    // Half of the full speed gives an intensity of 0.5 and a multiplier of 0.175, if `blurPower`
    // is 1.
    const float blur = blurPower * speed / activeScrollSpeed;
    blurEffect->SetFloat("_Intensity", std::clamp(blur, 0.0f, 1.0f));
    blurEffect->SetFloat("_Multiplier", std::clamp(0.35f * blur, 0.0f, 1.0f));
}

void BankRoulette::Update() {
    if (!Object().GetAbove<BaseFrame>()->IsActive()) return; // it must not spin behind other screens, or during levels
    if (IsAvailableToPlay()) ShowButtonOrTimer();
    if (cells.empty()) return;
    Scroll(std::min(speed * Delta(), 1.0f)); // the strip can move one cell per frame to its other end
    // The pin swings less while the strip creeps to the winner.
    if (!IsAvailableToPlay()) pinControl->Punch(state == RouletteState::Play ? speed : speed / ScrollRange());
}

void BankRoulette::ShowButtonOrTimer() const {
    const auto cooldown = RemainingCooldown ? RemainingCooldown() : std::nullopt;
    watchButton->Object().SetActive(!cooldown && OnWatchPressed.HasHandlers()); // some roulettes need no ad
    timerRoot->SetActive(cooldown.has_value());
    if (cooldown) timer->SetText(GetTimeString(*cooldown));
}

/// Speeds up, keeps the full speed for a while, slows down, and creeps to the winner.
Engine::Routine BankRoulette::SpinRoulette(std::size_t winner) {
    if (!IsAvailableToPlay() || winner >= prizeCount) co_return;
    const Engine::SceneObject& first = cells.front()->Object();
    // Finds which cell is at the strip's origin, where the pin is: if the first cell is at x =
    // -450 and cells are 150 wide, this is 3. The value from resting is of no use, as it isn't
    // tied to cell numbers.
    offset = -strip->Object().WorldToLocal(first.Position()).x / strip->GetSize(first);
    state = RouletteState::Play;
    watchButton->Object().SetActive(false);
    for (; speed < activeScrollSpeed; speed += Delta() * accelerationScrollSpeed) co_await Engine::NextFrame();
    speed = activeScrollSpeed;
    co_await Engine::Seconds(roulettePlayTime);
    // With a range of 13 cells the speed falls from 12 to 6.5, which takes 1.1 s at 5 per second.
    for (const float slowSpeed = ScrollRange() / 2; speed > slowSpeed; speed -= Delta() * slowdownScrollSpeed)
        co_await Engine::NextFrame();
    state = RouletteState::OnComplete;
    // The next cell with this prize that lies far enough ahead for the strip to slow down smoothly.
    const auto ahead = static_cast<std::size_t>(std::ceil(std::max(offset, 0.0f) + speed));
    // With 6 prizes and winner 2, 77 % 6 is 5, so 3 cells are added: goal 80, and 80 % 6 is 2.
    // Adding prizeCount first keeps the unsigned difference from wrapping.
    const std::size_t goal = ahead + (winner + prizeCount - ahead % prizeCount) % prizeCount;
    const auto won = cells[goal % cells.size()];
    co_await Approach(static_cast<float>(goal));
    state = RouletteState::Finish;
    pinControl->ResetControl();
    if (won) co_await PlayReward(won->Object());
}

Engine::Routine BankRoulette::Approach(float goal) {
    const float startSpeed = speed, minSpeed = ScrollRange() / 10;
    while (offset < goal) {
        // The speed equals the cells left, so it falls as the goal nears. The minimum is needed to
        // arrive at all, and the inner max() keeps the limits of clamp() in order.
        speed = std::clamp(goal - offset, minSpeed, std::max(startSpeed, minSpeed));
        co_await Engine::NextFrame();
    }
    // Set before the last Scroll(), which then also removes the blur. The distance is zero or
    // negative: it takes back what the last frame moved too far.
    speed = 0;
    Scroll(goal - offset);
}

Engine::Routine BankRoulette::PlayReward(Engine::SceneObject& cell) const {
    PlayEffectAt(rewardFx, Object(), cell); // above the neighbours of the cell
    PlaySound("ui_meta_roulette_reward");
    App().haptics.Play(Engine::Haptic::Medium);
    co_await Engine::PunchScale(cell, Vector3::One * 0.3f, 0.6f, 4, 0.6f).TieTo(cell);
    co_await Engine::Seconds(0.5);
}

// --- RouletteWindow

void RouletteWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, bankRoulette, mainContainer);
}

Engine::Routine RouletteWindow::SpinRoulette(std::size_t winner) const {
    // An interrupted shake could have left another scale, from which the new one would start.
    mainContainer->SetLocalScale(Vector3::One);
    co_await Engine::PunchScale(*mainContainer, {0.54f, 0.3f, 0.3f}, 0.4f, 4, 0.7f).TieTo(*mainContainer);
    co_await bankRoulette->SpinRoulette(winner);
}

} // namespace Dodi
