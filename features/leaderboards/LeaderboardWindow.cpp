#include "features/leaderboards/LeaderboardWindow.h"

#include "app/configs/FeatureRecords.h"
#include "app/player/PlayerConfigs.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "features/common/EventWidget.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/ScrollFocus.h"
#include "ui/widgets/Tooltips.h"

#include <algorithm>

namespace Dodi {

using Base::Vector2;
using Engine::App;
using Engine::Ease;

// --- a face

void PlayerFace::Describe(Base::Fields& f) { f("avatar", avatar)("decoration", decoration); }

void PlayerFace::Show(const std::string& avatarId, const std::string& frame) {
    const auto& all = AvatarsConfig::Instance().AvatarsRuntimeKeys;
    const std::string address = !avatarId.empty() || all.empty() ? avatarId : all.front();
    if (!address.empty()) avatar->SetSprite(App().content.Load<Engine::Sprite>(address));
    if (decoration) decoration->SetActive(!frame.empty());
}

// --- a line

void LeaderboardPlayerInfoControl::Describe(Base::Fields& f) {
    f("face", face)("playerName", playerName)("place", place)("score", score)("prizeView", prizeView);
    f("ownPlank", ownPlank)("normalPlank", normalPlank)("medals", medals);
}

void LeaderboardPlayerInfoControl::Fill(const LeaderboardPlayerResultInfo& info, const FeatureRewardPackConfig* prize,
                                        RewardListTooltip* whereToList) {
    userId = info.userId;
    const bool isPlayer = userId == LocalLeaderboard::PlayerId();
    face->Show(info.avatarId, info.userFrameColor);
    playerName->SetText(isPlayer && info.userName.empty() ? App().languages.GetLocalizedText("leaderboard.you")
                                                          : info.userName);
    score->SetText(std::to_string(info.score));
    ownPlank->SetActive(isPlayer);
    normalPlank->SetActive(!isPlayer);
    if (prizeView) prize ? prizeView->Show(*prize, whereToList) : prizeView->Hide();
    ShowPlace(info.position);
}

void LeaderboardPlayerInfoControl::ShowPlace(int number) const {
    for (std::size_t i = 0; i < medals.size(); ++i) medals[i]->SetActive(static_cast<int>(i) == number - 1);
    place->SetText(std::to_string(number));
}

// --- all of them

void LeaderboardWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("timer", timer)("scroll", scroll)("rowSample", rowSample)("ownRow", ownRow)("result", result);
    f("resultPlace", resultPlace)("claimText", claimText)("closeButton", closeButton)("infoButton", infoButton);
    f("claimButton", claimButton)("tooltip", tooltip)("rowHeight", rowHeight);
}

void LeaderboardWindow::OnInitialize() {
    clicks += closeButton->Clicked.Subscribe([this] { Ui().HideActiveFrame(*this); });
    clicks += infoButton->Clicked.Subscribe([this] { InfoPressed.Raise(); });
    clicks += claimButton->Clicked.Subscribe([this] {
        if (Ui().TryToLockChannel()) ClaimPressed.Raise();
    });
}

std::function<void()> LeaderboardWindow::OnCloseRequestedByBackButton() {
    if (isOver) return nullptr;
    return [this] { Ui().HideActiveFrame(*this); };
}

Vector2 LeaderboardWindow::RowAt(int place) const { return {0, -rowHeight * (static_cast<float>(place) - 0.5f)}; }

void LeaderboardWindow::Show(const LeaderboardPage& page) {
    isOver = page.isOver;
    Engine::RectTransform& content = *scroll->Content();
    content.SetHeight(rowHeight * static_cast<float>(page.players.size()));
    while (rows.size() < page.players.size()) rows.emplace_back(&Engine::Copy(*rowSample, &content.Object()));
    player = nullptr;
    int place = 0;
    for (std::size_t i = 0; i < rows.size(); ++i) {
        rows[i]->Object().SetActive(i < page.players.size());
        if (i >= page.players.size()) continue;
        const auto* prize = i < page.prizes.size() ? &page.prizes[i] : nullptr;
        rows[i]->Fill(page.players[i], prize, tooltip.Get());
        rows[i]->Object().Rectangle()->SetAnchoredPosition(RowAt(static_cast<int>(i) + 1));
        if (page.players[i].userId != LocalLeaderboard::PlayerId()) continue;
        player = rows[i];
        place = static_cast<int>(i) + 1;
        ownRow->Fill(page.players[i], prize, tooltip.Get());
    }
    const bool hasWon = place > 0 && place <= std::ssize(page.prizes);
    timer->Show(page.timeLeft);
    timer->Object().SetActive(!isOver);
    result->SetActive(isOver);
    closeButton->Object().SetActive(!isOver);
    infoButton->Object().SetActive(!isOver);
    claimButton->Object().SetActive(isOver);
    resultPlace->SetText(Base::Format(App().languages.GetLocalizedText("leaderboard.place"), place));
    claimText->SetText(App().languages.GetLocalizedText(hasWon ? "m3_get" : "leaderboard.goon"));
    scroll->SetPosition({0, 1});
    if (player && page.previousPlace > place)
        Climb(page.previousPlace, place);
    else if (player && isOver)
        ScrollToCenter(*scroll, *player->Object().Rectangle());
}

/// He rises out of the table, passes the others, who make room for him, and settles down.
void LeaderboardWindow::Climb(int from, int to) {
    constexpr float seconds = 1.1f;
    const int last = std::min(from, static_cast<int>(rows.size()));
    Engine::SceneObject& climber = player->Object();
    climber.SetAsLastSibling();
    climber.Rectangle()->SetAnchoredPosition(RowAt(last));
    ScrollToCenter(*scroll, *climber.Rectangle());
    for (int place = to + 1; place <= last; ++place) {
        Engine::SceneObject& other = rows[static_cast<std::size_t>(place - 1)]->Object();
        other.Rectangle()->SetAnchoredPosition(RowAt(place - 1));
        const float whenPassed = 0.5f + seconds * static_cast<float>(last - place) / static_cast<float>(last - to);
        Engine::MoveLocalBy(other, {0, -rowHeight, 0}, 0.25f).SetEase(Ease::OutQuad).SetDelay(whenPassed).TieTo(other);
    }
    Engine::Sequence way = Engine::NewSequence();
    way.AppendPause(0.3f);
    way.Append(Engine::ScaleTo(climber, Base::Vector3::One * 1.06f, 0.2f).SetEase(Ease::OutBack));
    way.Append(Engine::MoveLocalBy(climber, {0, rowHeight * static_cast<float>(last - to), 0}, seconds)
                   .SetEase(Ease::InOutQuad)
                   .OnStep([this] { ScrollToCenter(*scroll, *player->Object().Rectangle()); }));
    way.Append(Engine::ScaleTo(climber, Base::Vector3::One, 0.2f).SetEase(Ease::InQuad));
    way.Append([this] { Ui().SoundManager().Play("UiSuccess"); });
    way.TieTo(climber);
}

/// The player's own line stays at the bottom for as long as its place lies further down.
void LeaderboardWindow::Update() {
    const auto* row = player ? player->Object().Rectangle() : nullptr;
    const bool isBelow = row && !isOver &&
                         TransformBoundsTo(*row, scroll->Viewport()).y + rowHeight / 2 < scroll->Viewport().OwnRect().y;
    ownRow->Object().SetActive(isBelow);
}

} // namespace Dodi
