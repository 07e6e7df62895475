/*
 * Draws one side of a duel with face, name and health, the bar of scores between both sides, and a
 * dimmer for graphics. The health animations share the fill amount of the bar: hpTween starts from
 * whatever it shows, and ChangeHp() computes the number back from it, so bar and number move
 * together. Search() leaves the blurred faces on screen until Reveal(), Show() or ShowStranger()
 * hides them. Strike() leads from cloud to bolt to ChangeHp() on one schedule, and SetHp() clears
 * away what an unfinished strike has left.
 */
#include "features/duel/PvpPlayerWidget.h"

#include "app/player/Players.h"
#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Moves.h"
#include "engine/sound/Haptics.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiMoves.h"
#include "features/duel/PvpEvent.h"
#include "features/leaderboards/LeaderboardWindow.h"
#include "features/leaderboards/PlayerFace.h"
#include "ui/frames/UiManager.h"
#include "widgets/Effects.h"

#include <algorithm>
#include <cmath>

namespace Dodi {

using Base::Vector3;
using Engine::App;
using Engine::Ease;

// --- PvpGraphicFader

void PvpGraphicFader::Describe(Base::Fields& f) {
    FIELDS(f, fadeColor, isUnderlayColor, normalUnderlayColor, isLocalLighting, normalLocalLighting, fadeIn, fadeOut);
}

// Texts take these two colours from their material, which the colour of the graphic does not
// reach. The mix starts from the configured normal colours, not from remembered ones, so they have
// to match the material, or the text jumps when the fade begins.
void PvpGraphicFader::FadeMaterialOf(Engine::Graphic& graphic) const {
    auto* text = dynamic_cast<Engine::Text*>(&graphic);
    if (!text) return;
    if (isUnderlayColor)
        text->OwnMaterial().SetColor("_UnderlayColor", normalUnderlayColor + (fadeColor - normalUnderlayColor) * fade);
    if (isLocalLighting)
        text->OwnMaterial().SetColor("_SpecularColor", normalLocalLighting + (fadeColor - normalLocalLighting) * fade);
}

void PvpGraphicFader::SetFade(float amount) {
    fading.Kill();
    Apply(amount);
}

void PvpGraphicFader::Apply(float amount) {
    // Tests the old fade, so the colours are taken once, when the fade leaves 0. Taking them again
    // at 0.5 would record half-dimmed colours as normal. Graphics added later stay undimmed until
    // the fade has been back at 0.
    if (fade == 0 && amount > 0) // remembers the normal colours
        for (auto* graphic : Object().GetAllBelow<Engine::Graphic>())
            graphics.push_back({graphic, graphic->GetColor()});
    fade = std::clamp(amount, 0.0f, 1.0f);
    for (auto& [graphic, color] : graphics) {
        if (!graphic) continue;
        graphic->SetColor((color + (fadeColor - color) * fade).WithAlpha(color.a));
        FadeMaterialOf(*graphic);
    }
    // The next fade has to take the colours anew, as they may change in between.
    if (fade == 0) graphics.clear();
}

Engine::Tween PvpGraphicFader::FadeTo(float amount, float delay) {
    const TweenConfig& settings = amount > fade ? fadeIn : fadeOut;
    fading.Kill();
    fading = settings
                 .Run(Engine::Animate([this] { return fade; }, [this](float value) { Apply(value); }, amount,
                                      settings.duration))
                 .SetDelay(settings.delay + delay)
                 .TieTo(Object());
    return fading;
}

// --- PvpPlayerWidget

void PvpPlayerWidget::Describe(Base::Fields& f) {
    FIELDS(f, face, playerName, hpAmountText, hpFillImage, flash, lightning, cloud);
    f("faceButton", faceButton, {.child = "Face"})("nameRoot", nameRoot, {.child = "Name"});
    FIELDS(f, blurredSpin, strip, passing, search, changeHp, changeHpDelay, strikeSound, fallSound, appearCounterVfx,
           SetNameColor);
}

void PvpPlayerWidget::SearchConfig::Describe(Base::Fields& f) {
    FIELDS(f, AvatarFrameShakesCount, AvatarFrameShakesRate, AvatarFrameShakesAmplidute, SpinDistance, finalFlash,
           finalShake, appearCounter, FinalShakeAmplitude);
}

void PvpPlayerWidget::Created() {
    click = faceButton->Clicked.Subscribe([this] { LeaderboardPlayerInfoControl::Pressed().Raise(info); });
}

void PvpPlayerWidget::Show(const IPlayer& player) {
    info = {.userId = player.UserId(),
            .userName = player.Name(),
            .avatarId = player.AvatarId(),
            .userFrameColor = player.PlayerFrameColor(),
            .userNameColor = player.PlayerNameColor()};
    info.RemoveOpponentColors();
    faceButton->SetEnabled(!info.userId.empty() && LeaderboardPlayerInfoControl::Pressed().HasHandlers());
    face->Show(info.avatarId, info.userFrameColor, !info.userNameColor.empty());
    nameText.Show(*playerName, info.userName.empty() ? Engine::Translate("leaderboard.you") : info.userName,
                  SetNameColor ? info.userNameColor : "");
    if (std::exchange(hidesName, false)) nameRoot->SetActive(true);
    nameRoot->SetLocalScale(Vector3::One);
    hpAmountText->Object().SetActive(true);
    hpAmountText->Object().SetLocalScale(Vector3::One);
    blurredSpin->SetActive(false);
}

void PvpPlayerWidget::ShowStranger() {
    info = {};
    faceButton->SetEnabled(false);
    face->Show("features/duel/Stranger", "");
    // Keeps an earlier true, because a second call in a row finds the name already hidden. Show()
    // would then leave it hidden, as it does for templates without a name.
    hidesName = hidesName || nameRoot->IsActive(); // some templates have no name
    nameRoot->SetActive(false);
    HideHp();
    blurredSpin->SetActive(false); // of a search that the player has left
}

void PvpPlayerWidget::HideHp() const { hpAmountText->Object().SetActive(false); }

void PvpPlayerWidget::RevealHp() const {
    Engine::SceneObject& number = hpAmountText->Object();
    number.SetActive(true);
    search.appearCounter.PopIn(number).TieTo(Object());
    PlayEffect(appearCounterVfx, number);
}

void PvpPlayerWidget::SetHp(int newHp, int maxHp) {
    hpTween.Kill(); // of an earlier hit
    if (lightning) lightning->Object().SetActive(false);
    if (cloud) cloud->SetActive(false);
    hp = std::max(newHp, 0);
    hpFillImage->SetFillAmount(maxHp > 0 ? static_cast<float>(hp) / static_cast<float>(maxHp) : 0);
    hpAmountText->SetText(std::to_string(hp));
}

/// Animates the bar. `onChanged` is called in each frame.
Engine::Tween PvpPlayerWidget::FillHp(float targetFraction, std::function<void()> onChanged) {
    const auto set = [this, onChanged = std::move(onChanged)](float fraction) {
        hpFillImage->SetFillAmount(fraction);
        onChanged();
    };
    hpTween.Kill();
    // Starts from the fill shown at the moment, so a second hit during the animation goes on
    // without a jump. If the widget is not live, the animation completes, which puts the bar at
    // its target.
    hpTween =
        changeHp
            .Run(Engine::Animate([this] { return hpFillImage->FillAmount(); }, set, targetFraction, changeHp.duration))
            .TieTo(Object(), Engine::WhenGone::CompleteWhenNotLive);
    return hpTween;
}

Engine::Tween PvpPlayerWidget::ChangeHp(int newHp, int maxHp) {
    // Hp() returns the new value from here on, while the bar still moves.
    hp = std::max(newHp, 0);
    const float maxValue = static_cast<float>(std::max(maxHp, 1));
    const auto shownHp = [this, maxValue] {
        // Rounds, because the fill is a float: 90 of 120 may come back as 89.99999, and cutting
        // that off would show 89.
        return static_cast<int>(std::nearbyint(hpFillImage->FillAmount() * maxValue));
    };
    return FillHp(static_cast<float>(hp) / maxValue, [this, shownHp, lastHp = shownHp()]() mutable {
        const int currentHp = shownHp();
        // Frames in which the rounded number stays the same do nothing. A fall from 120 to 90
        // ticks at most 30 times.
        if (std::exchange(lastHp, currentHp) == currentHp) return;
        hpAmountText->SetText(std::to_string(currentHp));
        App().haptics.Play(Engine::Haptic::Selection);
    });
}

void PvpPlayerWidget::Heal() {
    if (hpFillImage->FillAmount() < 1) UiManager::Instance()->SoundManager().Play("arena_hp_increase");
    Refill(true);
    HideHp();
}

// Moves the bar alone: hp and the text keep their last values until SetHp() or ChangeHp() is
// called.
void PvpPlayerWidget::Refill(bool hasHaptics) {
    FillHp(1, [this, hasHaptics, lastAmount = hpFillImage->FillAmount()]() mutable {
        const float amount = hpFillImage->FillAmount();
        if (std::exchange(lastAmount, amount) != amount && hasHaptics) App().haptics.Play(Engine::Haptic::Light);
    });
}

/// No face is repeated before all have been shown.
void PvpPlayerWidget::ShowNextFace() {
    // The sprites move on by one image, and the last image gets a new face: A B C becomes B C D.
    // The loop has to run forwards, so that an image is read by its neighbour before it is
    // overwritten.
    for (std::size_t i = 0; i < passing.size(); ++i) {
        const bool isLast = i + 1 == passing.size();
        // Starts a new random order when the list is used up. OpponentFaces() must not be empty,
        // as the last entry is read next.
        if (isLast && unseenFaces.empty()) App().random.Shuffle(unseenFaces = OpponentFaces());
        passing[i]->SetSprite(isLast ? App().content.Load<Engine::Sprite>(unseenFaces.back())
                                     : passing[i + 1]->GetSprite());
        if (isLast) unseenFaces.pop_back();
    }
}

void PvpPlayerWidget::ScrollFaces(float distance) {
    // The whole part of the distance counts passed strips, and the rest is how far the strip has
    // moved down: 2.25 with a length of 400 puts it at -100. When the whole part grows, the strip
    // jumps back to its start and the faces move on in the same frame, which hides the jump.
    if (const int strips = static_cast<int>(distance); std::exchange(scrolledStrips, strips) != strips) ShowNextFace();
    const float length = strip->Child(0).Get<Engine::RectTransform>()->OwnRect().height;
    strip->SetLocalPosition({0, -(distance - std::floor(distance)) * length, 0});
}

Engine::Routine PvpPlayerWidget::Search() {
    Engine::SceneObject& frame = face->Object();
    const Vector3 position = frame.LocalPosition();
    blurredSpin->SetActive(true);
    // One step for each image, so that no old sprite is left in the strip.
    for (std::size_t i = 0; i < passing.size(); ++i) ShowNextFace();
    // Offsets that the shakes lead to: 0 before the first, then -7, 7, -7 and so on with the
    // default amplitude. The frame glides between them: at 1.5 shakes it is halfway from -7 to 7,
    // at 0.
    const auto offsetAfter = [this](int shake) {
        return shake < 0 ? 0 : shake % 2 ? search.AvatarFrameShakesAmplidute : -search.AvatarFrameShakesAmplidute;
    };
    const float count = search.AvatarFrameShakesCount;
    Engine::Tween spin =
        Engine::Over(search.AvatarFrameShakesRate * count, [=, this, &frame, lastShake = -1](float progress) mutable {
            ScrollFaces(search.SpinDistance * progress);
            const float shakes = count * progress;
            const int shake = static_cast<int>(shakes);
            if (std::exchange(lastShake, shake) != shake) App().haptics.Play(Engine::Haptic::Selection);
            const float offset = Base::Mix(offsetAfter(shake - 1), offsetAfter(shake), shakes - std::floor(shakes));
            frame.SetLocalPosition(position + Vector3{0, offset, 0});
        });
    // The last step leaves the frame off its place: 24 shakes end at an offset of 7. The face is
    // checked because it may have gone by then.
    spin.SetEase(Ease::Linear).TieTo(Object()).OnEnd([=, face = face] {
        if (face) face->Object().SetLocalPosition(position);
    });
    co_await Engine::TiedToRoutine(spin); // the player may close the window before
}

void PvpPlayerWidget::Reveal() {
    Engine::CallAfter(0.25f, *this, [] { App().haptics.Play(Engine::Haptic::Light); });
    Engine::CallAfter(0.55f, *this, [] { App().haptics.Play(Engine::Haptic::Medium); });
    blurredSpin->SetActive(false);
    flash->Object().SetActive(true);
    flash->SetAlpha(1);
    search.finalFlash.Fade(*flash, 0).TieTo(Object());
    face->Object().SetLocalScale(Vector3::One * search.FinalShakeAmplitude);
    search.finalShake.Scale(face->Object(), 1).TieTo(Object());
    search.appearCounter.PopIn(*nameRoot).TieTo(Object());
    RevealHp();
}

Engine::Routine PvpPlayerWidget::Strike(int newHp, int maxHp) {
    constexpr float boltTime = 0.1f, popTime = 0.35f, rumbleTime = 0.6f; // seconds
    auto& bolt = lightning->Object();
    // The steps are timed towards this moment. With the default delay of 1.45 seconds, the cloud
    // grows from 0.35 and rumbles from 0.85, and the bolt starts at 1.35 to hit at 1.45. A delay
    // of 0.95 or less leaves out growth and rumble.
    const double impact = App().clock.Now() + changeHpDelay;
    PlaySound(strikeSound);
    cloud->SetActive(true);
    Engine::PopIn(*cloud).TieTo(Object());
    if (changeHpDelay > popTime + rumbleTime) { // the cloud gathers strength
        Engine::ScaleTo(*cloud, Vector3::One * 1.25f, changeHpDelay - popTime)
            .SetEase(Ease::InQuad)
            .SetDelay(popTime)
            .TieTo(Object());
        Engine::ShakePosition(*cloud, {14, 8, 0}, rumbleTime, 20).SetDelay(changeHpDelay - rumbleTime).TieTo(Object());
    }
    co_await Engine::Until([impact] { return App().clock.Now() >= impact - boltTime; });
    bolt.SetActive(true);
    lightning->SetAlpha(1);
    bolt.SetLocalScale({0.7f, 0, 1});
    co_await Engine::ScaleTo(bolt, Vector3::One, boltTime).SetEase(Ease::OutQuad);
    App().haptics.Play(Engine::Haptic::Heavy);
    Engine::FadeTo(*lightning, 0, 0.3f).SetEase(Ease::InQuad).TieTo(Object());
    Engine::ShakePosition(face->Object(), {22, 22, 0}, 0.5f, 28).TieTo(Object());
    PlaySound(fallSound);
    // Waits until the bar rests before the bolt is switched off. The cloud still shrinks when the
    // routine has ended.
    co_await ChangeHp(newHp, maxHp);
    bolt.SetActive(false);
    Engine::ScaleTo(*cloud, Vector3::Zero, 0.2f).SetEase(Ease::InBack).TieTo(Object());
}

// --- DuelScoreWidget

void DuelScoreWidget::Describe(Base::Fields& f) {
    FIELDS(f, playerText, opponentText, playerSlider, ScoreBarFill, customMinPortion, smallestScale);
}

float DuelScoreWidget::FractionOf(int player, int opponent) const {
    // Also covers 0:0, which could not be divided. Otherwise both sides keep a minimum: 10 against
    // 90 would be 0.1, but gives 0.25 by default.
    if (player == opponent) return 0.5f;
    return std::clamp(static_cast<float>(player) / static_cast<float>(player + opponent), customMinPortion,
                      1 - customMinPortion);
}

/// The lower score is written smaller, if both have at least three digits.
static void ShowScore(Engine::Text& text, int score, int otherScore, float smallestScale) {
    text.SetText(std::to_string(score));
    // The limit also keeps zero out of the division. With a smallest scale of 0.6, 150 against 300
    // gets 0.6 instead of 0.5, while the 300 stays at 1.
    const bool areLong = std::min(score, otherScore) >= 100;
    const float scale =
        areLong ? std::clamp(static_cast<float>(score) / static_cast<float>(otherScore), smallestScale, 1.0f) : 1;
    text.Object().SetLocalScale(Vector3::One * scale);
}

Engine::Tween DuelScoreWidget::Show(int player, int opponent, float fraction) {
    ShowScore(*playerText, player, opponent, smallestScale);
    ShowScore(*opponentText, opponent, player, smallestScale);
    if (!std::exchange(hasBegun, true)) playerSlider->SetFillAmount(0.5f);
    return ScoreBarFill.Run(Engine::FillTo(*playerSlider, fraction, ScoreBarFill.duration)).TieTo(Object());
}

} // namespace Dodi
