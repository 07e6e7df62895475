#include "features/duel/PvpPlayerWidget.h"

#include "app/player/Players.h"
#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/sound/Haptics.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiMoves.h"
#include "features/duel/PvpEvent.h"
#include "features/leaderboards/LeaderboardWindow.h"
#include "features/leaderboards/PlayerFace.h"
#include "ui/frames/UiManager.h"

#include <algorithm>
#include <cmath>

namespace Dodi {

using Base::Vector3;
using Engine::App;
using Engine::Ease;

// --- PvpGraphicFader

void PvpGraphicFader::SetFade(float amount) {
    const Base::Color dark{0.16f, 0.1f, 0.24f, 1};
    if (fade == 0 && amount > 0)
        for (auto* graphic : Object().GetAllBelow<Engine::Graphic>())
            graphics.push_back({graphic, graphic->GetColor()});
    fade = std::clamp(amount, 0.0f, 1.0f);
    for (auto& [graphic, color] : graphics)
        if (graphic) graphic->SetColor((color + (dark - color) * fade).WithAlpha(color.a));
    if (fade == 0) graphics.clear();
}

Engine::Tween PvpGraphicFader::FadeTo(float amount) {
    return Engine::Animate([this] { return fade; }, [this](float now) { SetFade(now); }, amount, 0.25f).TieTo(Object());
}

// --- PvpPlayerWidget

void PvpPlayerWidget::Describe(Base::Fields& f) {
    FIELDS(f, face, playerName, hpAmountText, hpFillImage, flash, lightning);
    f("faceButton", faceButton, {.child = "Face"})("nameRoot", nameRoot, {.child = "Name"})("hpRoot", hpRoot,
                                                                                            {.child = "Health"});
    FIELDS(f, search, gainHp, loseHp, strike, strikeFade);
}

void PvpPlayerWidget::SearchConfig::Describe(Base::Fields& f) {
    FIELDS(f, AvatarFrameShakesCount, AvatarFrameShakesRate, AvatarFrameShakesAmplitude, slowing, finalFlash,
           finalShake, appearCounter, FinalShakeAmplitude);
}

void PvpPlayerWidget::Created() {
    click = faceButton->Clicked.Subscribe([this] {
        if (!info.userId.empty()) LeaderboardPlayerInfoControl::Pressed().Raise(info);
    });
}

/// Those that the template shows.
void PvpPlayerWidget::HideParts() {
    for (const auto& part : {nameRoot, hpRoot}) {
        if (!part->IsActive()) continue;
        part->SetActive(false);
        hidden.push_back(part);
    }
}

void PvpPlayerWidget::Show(const IPlayer& player) {
    info = {player.UserId(), player.Name(), "", player.AvatarId(), player.PlayerFrameColor(), player.PlayerNameColor()};
    face->Show(info.avatarId, info.userFrameColor, !info.userNameColor.empty());
    nameText.Show(*playerName, info.userName.empty() ? Engine::Translate("leaderboard.you") : info.userName,
                  info.userNameColor);
    for (const auto& part : std::exchange(hidden, {})) {
        part->SetActive(true);
        part->SetLocalScale(Vector3::One);
    }
}

void PvpPlayerWidget::ShowStranger() {
    info = {};
    face->Show("features/duel/Stranger", "");
    HideParts();
}

void PvpPlayerWidget::SetHp(int newHp, int maxHp) {
    hp = std::max(newHp, 0);
    hpFillImage->SetFillAmount(maxHp > 0 ? static_cast<float>(hp) / static_cast<float>(maxHp) : 0);
    hpAmountText->SetText(std::to_string(hp));
}

Engine::Tween PvpPlayerWidget::ChangeHp(int newHp, int maxHp) {
    const auto set = [this, maxHp](float now) {
        const int before = hp;
        SetHp(static_cast<int>(std::lround(now)), maxHp);
        if (before != hp) App().haptics.Play(before < hp ? Engine::Haptic::Light : Engine::Haptic::Selection);
    };
    const TweenConfig& change = newHp > hp ? gainHp : loseHp;
    return change
        .Run(Engine::Animate([this] { return static_cast<float>(hp); }, set, static_cast<float>(std::max(newHp, 0)),
                             change.duration))
        .TieTo(Object(), Engine::WhenGone::CompleteWhenNotLive);
}

void PvpPlayerWidget::Heal(int maxHp) {
    if (hp < maxHp) UiManager::Instance()->SoundManager().Play("arena_hp_increase");
    ChangeHp(maxHp, maxHp);
}

Engine::Routine PvpPlayerWidget::Search() {
    std::vector<std::string> faces = OpponentFaces();
    App().random.Shuffle(faces);
    for (int i = 0; i < search.AvatarFrameShakesCount; ++i) {
        face->Show(faces[static_cast<std::size_t>(i) % faces.size()], "");
        App().haptics.Play(Engine::Haptic::Selection);
        const float seconds = search.AvatarFrameShakesRate + search.slowing * static_cast<float>(i);
        const float way = i % 2 ? search.AvatarFrameShakesAmplitude : -search.AvatarFrameShakesAmplitude;
        Engine::PunchPosition(face->Object(), {0, way, 0}, seconds, 1).TieTo(Object());
        co_await Engine::Seconds(seconds);
    }
}

void PvpPlayerWidget::Reveal() {
    App().haptics.Play(Engine::Haptic::Medium);
    flash->Object().SetActive(true);
    flash->SetAlpha(1);
    search.finalFlash.Fade(*flash, 0).TieTo(Object());
    face->Object().SetLocalScale(Vector3::One * search.FinalShakeAmplitude);
    search.finalShake.Scale(face->Object(), 1).TieTo(Object());
    for (const auto& part : {nameRoot, hpRoot}) search.appearCounter.PopIn(*part).TieTo(Object());
}

Engine::Routine PvpPlayerWidget::Strike(int newHp, int maxHp, const char* sound) {
    auto& bolt = lightning->Object();
    UiManager::Instance()->SoundManager().Play(sound);
    bolt.SetActive(true);
    lightning->SetAlpha(1);
    bolt.SetLocalScale({0.7f, 0, 1});
    co_await strike.Scale(bolt, 1);
    App().haptics.Play(Engine::Haptic::Heavy);
    strikeFade.Fade(*lightning, 0).TieTo(Object());
    Engine::ShakePosition(face->Object(), {22, 22, 0}, 0.5f, 14).TieTo(Object());
    UiManager::Instance()->SoundManager().Play("arena_hp_decrease");
    co_await ChangeHp(newHp, maxHp);
    bolt.SetActive(false);
}

// --- DuelScoreWidget

void DuelScoreWidget::Describe(Base::Fields& f) { FIELDS(f, playerText, opponentText, playerSlider); }

float DuelScoreWidget::ShareOf(int player, int opponent) {
    if (player == opponent) return 0.5f;
    return std::clamp(static_cast<float>(player) / static_cast<float>(player + opponent), 0.25f, 0.75f);
}

/// Who has less is written smaller, once there are enough digits to see it.
static void Write(Engine::Text& text, int own, int others) {
    text.SetText(std::to_string(own));
    const bool areLong = std::min(own, others) >= 100;
    const float scale = areLong ? std::clamp(static_cast<float>(own) / static_cast<float>(others), 0.8f, 1.0f) : 1;
    text.Object().SetLocalScale(Vector3::One * scale);
}

Engine::Tween DuelScoreWidget::Show(int player, int opponent, float share) {
    Write(*playerText, player, opponent);
    Write(*opponentText, opponent, player);
    if (!std::exchange(hasBegun, true)) playerSlider->SetFillAmount(0.5f);
    return Engine::FillTo(*playerSlider, share, 0.8f).SetDelay(0.5f).SetEase(Ease::OutBack).TieTo(Object());
}

} // namespace Dodi
