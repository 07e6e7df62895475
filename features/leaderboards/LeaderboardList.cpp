#include "features/leaderboards/LeaderboardList.h"

#include "app/configs/FeatureRecords.h"
#include "app/player/PlayerConfigs.h"
#include "app/player/Players.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "features/common/EventWidget.h"
#include "features/friends/FacebookAvatarsLibrary.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/ScrollFocus.h"
#include "widgets/Effects.h"
#include "widgets/Flights.h"

#include <algorithm>
#include <cmath>

namespace Dodi {

using Base::Vector2;
using Engine::App;
using Engine::Ease;

// --- a face

void PlayerFace::Describe(Base::Fields& f) {
    f("avatar", avatar)("frame", frame)("letterBack", letterBack)("letter", letter)("gold", gold);
}

void PlayerFace::Show(const std::string& avatarId, const std::string& frameId, bool hasGold) const {
    const auto load = [](const std::string& address) { return App().content.Load<Engine::Sprite>(address); };
    const auto& all = AvatarsConfig::Instance().AvatarsRuntimeKeys;
    if (auto sprite = load(avatarId.empty() && !all.empty() ? all.front() : avatarId)) avatar->SetSprite(sprite);
    auto own = frameId.empty() ? nullptr : load("features/leaderboards/" + frameId);
    frame->SetSprite(own ? std::move(own) : load("features/leaderboards/avatar_frame_common"));
    avatar->Object().SetActive(true);
    letterBack->Object().SetActive(false);
    gold->SetActive(hasGold);
}

void PlayerFace::Show(const LeaderboardPlayerResultInfo& player) {
    const auto& all = AvatarsConfig::Instance().AvatarsRuntimeKeys;
    const bool isKnown = player.avatarId.empty() || std::ranges::count(all, player.avatarId) > 0;
    Show(isKnown ? player.avatarId : "", player.userFrameColor, !player.userNameColor.empty());
    pictures = {};
    if (isKnown) return;
    auto& library = FacebookAvatarsLibrary::Instance();
    pictures = library.AvatarChanged.Subscribe([this, player](const std::string& id) {
        if (id == player.avatarId) Show(player);
    });
    const auto picture = library.TryGetAvatar(player.avatarId);
    if (picture) return avatar->SetSprite(picture);
    avatar->Object().SetActive(false);
    letterBack->Object().SetActive(true);
    const std::u16string name = Base::ToUtf16(player.userName);
    const bool isPair = !name.empty() && (name.front() & 0xFC00) == 0xD800;
    letter->SetText(Base::ToUtf8(name.substr(0, isPair ? 2 : 1)));
    const auto hue = static_cast<float>(BotsService::GetDeterministicHashCode(player.userId) % 360) / 57.3f;
    const auto share = [hue](float part) { return 0.65f + 0.3f * std::cos(hue + part); };
    letterBack->SetColor({share(0), share(2.1f), share(4.2f)});
}

// --- a line

void LeaderboardPlayerInfoControl::Describe(Base::Fields& f) {
    f("face", face)("playerName", playerName)("place", place)("score", score)("prizeView", prizeView);
    f("ownPlank", ownPlank)("normalPlank", normalPlank)("points", points)("medals", medals);
    f("level", level)("button", button)("pointsIcon", pointsIcon, {.child = "Points/Icon"});
}

void LeaderboardPlayerInfoControl::Created() {
    if (!button) return;
    connections += button->Clicked.Subscribe([this] {
        if (OnPressed) return OnPressed();
        if (!player.userId.empty()) Pressed().Raise(player);
    });
}

Base::Signal<const LeaderboardPlayerResultInfo&>& LeaderboardPlayerInfoControl::Pressed() {
    struct Touches {
        Base::Signal<const LeaderboardPlayerResultInfo&> pressed;
    };
    return App().The<Touches>().pressed;
}

void LeaderboardPlayerInfoControl::Fill(const LeaderboardPlayerResultInfo& info, const FeatureRewardPackConfig* prize,
                                        RewardListTooltip* whereToList) {
    player = info;
    const bool isKnown = !info.userId.empty(), isPlayer = isKnown && info.userId == LocalLeaderboard::PlayerId();
    face->Object().SetActive(isKnown);
    if (isKnown) face->Show(info);
    ShowName();
    ShowScore(info.score);
    points->SetActive(isKnown);
    if (level) level->SetText(Base::Format(App().languages.GetLocalizedText("Level"), info.level));
    ownPlank->SetActive(isPlayer);
    normalPlank->SetActive(!isPlayer);
    if (prizeView) prize ? prizeView->Show(*prize, whereToList) : prizeView->Hide();
    ShowPlace(info.position);
}

void LeaderboardPlayerInfoControl::ShowName() {
    if (!nameColor) { // as the template has it
        nameColor = playerName->GetColor();
        nameMaterial = playerName->SharedMaterial();
    }
    const bool isPlayer = player.userId == LocalLeaderboard::PlayerId();
    const char* term = player.userId.empty() ? "leaderboard.searching"
                       : isPlayer            ? "leaderboard.you"
                                             : "leaderboard.somebody";
    playerName->SetText(player.userName.empty() ? App().languages.GetLocalizedText(term) : player.userName);
    const auto style = player.userNameColor.empty()
                           ? nullptr
                           : App().content.Load<PlayerNameStyle>("features/leaderboards/" + player.userNameColor);
    playerName->SetColor(style ? Base::Color() : *nameColor);
    playerName->SetGradient(style ? style->top : Base::Color(), style ? style->bottom : Base::Color());
    playerName->SetMaterial(style ? App().content.Load<Engine::Material>(style->material) : nameMaterial);
}

void LeaderboardPlayerInfoControl::ShowPlace(int number) const {
    for (std::size_t i = 0; i < medals.size(); ++i) medals[i]->SetActive(static_cast<int>(i) == number - 1);
    place->SetText(std::to_string(number));
}

void LeaderboardPlayerInfoControl::ShowScore(int value) const { score->SetText(std::to_string(value)); }

// --- all of them

void LeaderboardList::Describe(Base::Fields& f) {
    f("scroll", scroll)("rowSample", rowSample)("ownRow", ownRow)("rowHeight", rowHeight);
}

void LeaderboardList::Created() {
    ownRow->OnPressed = [this] {
        if (player) DOScrollToTarget(*scroll, *player->Object().Rectangle(), 0.5f).TieTo(Object());
    };
}

Vector2 LeaderboardList::RowAt(int place) const {
    return {0, -rowHeight * (static_cast<float>(place - firstPlace) + 0.5f)};
}

void LeaderboardList::Fill(const Players& players, std::span<const FeatureRewardPackConfig> prizes,
                           RewardListTooltip* whereToList) {
    Engine::RectTransform& content = *scroll->Content();
    content.SetHeight(rowHeight * static_cast<float>(players.size()));
    while (rows.size() < players.size()) rows.emplace_back(&Engine::Copy(*rowSample, &content.Object()));
    firstPlace = players.empty() ? 1 : players.front().position;
    player = nullptr;
    playerPlace = 0;
    for (std::size_t i = 0; i < rows.size(); ++i) {
        rows[i]->Object().SetActive(i < players.size());
        if (i >= players.size()) continue;
        const auto place = static_cast<std::size_t>(players[i].position);
        const auto* prize = place <= prizes.size() ? &prizes[place - 1] : nullptr;
        rows[i]->Fill(players[i], prize, whereToList);
        rows[i]->Object().Rectangle()->SetAnchoredPosition(RowAt(players[i].position));
        if (players[i].userId != LocalLeaderboard::PlayerId()) continue;
        player = rows[i];
        playerPlace = players[i].position;
        playerScore = players[i].score;
        ownRow->Fill(players[i], prize, whereToList);
    }
}

void LeaderboardList::ScrollToTop() const { scroll->SetPosition({0, 1}); }

void LeaderboardList::ScrollToPlayer() const {
    if (player) ScrollToCenter(*scroll, *player->Object().Rectangle());
}

float LeaderboardList::ReceivePoints(Engine::Sequence& way, int newPoints) const {
    Engine::SceneObject* icon = player->PointsIcon();
    if (newPoints <= 0 || !icon) return 0;
    const auto shown = std::make_shared<int>(playerScore - newPoints);
    player->ShowScore(*shown);
    Engine::SceneObject& over = *ownRow->Object().Parent();
    Engine::Sequence flight = Fly(over, {.look = "flights/Points",
                                         .what = icon->Get<Engine::Image>()->GetSprite(),
                                         .from = over.Position(),
                                         .to = icon,
                                         .amount = newPoints,
                                         .landed = [row = player, shown](int portion) {
                                             if (!row) return;
                                             row->ShowScore(*shown += portion);
                                             ShowArrival(*row->PointsIcon(), "");
                                         }});
    const auto seconds = static_cast<float>(flight.Duration());
    way.Insert(0, std::move(flight));
    return seconds;
}

/// Those on top, one after the other.
void LeaderboardList::SlideIn(Engine::Sequence& way) const {
    const float width = scroll->Viewport().OwnRect().Size().x;
    const auto seen = static_cast<std::size_t>(scroll->Viewport().OwnRect().Size().y / rowHeight) + 1;
    for (std::size_t i = 0; i < std::min(seen, rows.size()); ++i) {
        Engine::SceneObject& row = rows[i]->Object();
        const Base::Vector3 place = row.LocalPosition();
        row.SetLocalPosition(place + Base::Vector3{width, 0, 0});
        way.Insert(0.05f * static_cast<float>(i),
                   Engine::MoveLocalAxisTo(row, 0, place.x, 0.35f).SetEase(Ease::OutCubic));
    }
    way.TieTo(scroll->Object());
}

Engine::Sequence LeaderboardList::Climb(int fromPlace, int newPoints) {
    Engine::Sequence way = Engine::NewSequence();
    const int last = std::min(fromPlace, firstPlace + static_cast<int>(rows.size()) - 1);
    const bool isClimbing = player && last > playerPlace;
    if (!player || (!isClimbing && newPoints <= 0)) {
        if (KeepsPlayerInSight) SlideIn(way);
        return way;
    }
    constexpr float seconds = 1.1f;
    Engine::SceneObject& climber = player->Object();
    climber.SetAsLastSibling();
    if (isClimbing) climber.Rectangle()->SetAnchoredPosition(RowAt(last));
    ScrollToPlayer();
    const float start = ReceivePoints(way, newPoints);
    way.TieTo(climber);
    if (!isClimbing) return way;
    for (int place = playerPlace + 1; place <= last; ++place) {
        Engine::SceneObject& other = rows[static_cast<std::size_t>(place - firstPlace)]->Object();
        other.Rectangle()->SetAnchoredPosition(RowAt(place - 1));
        const float whenPassed =
            start + 0.5f + seconds * static_cast<float>(last - place) / static_cast<float>(last - playerPlace);
        Engine::MoveLocalBy(other, {0, -rowHeight, 0}, 0.25f).SetEase(Ease::OutQuad).SetDelay(whenPassed).TieTo(other);
    }
    const auto play = [](const char* sound) { return [=] { UiManager::Instance()->SoundManager().Play(sound); }; };
    way.AppendPause(0.3f);
    way.Append(play("[CC-Audio] bar_lift"));
    way.Append(Engine::ScaleTo(climber, Base::Vector3::One * 1.06f, 0.2f).SetEase(Ease::OutBack));
    way.Append(play("[CC-Audio] autoscroll"));
    way.Append(Engine::MoveLocalBy(climber, {0, rowHeight * static_cast<float>(last - playerPlace), 0}, seconds)
                   .SetEase(Ease::InOutQuad)
                   .OnStep([this] { ScrollToPlayer(); }));
    way.Append(Engine::ScaleTo(climber, Base::Vector3::One, 0.2f).SetEase(Ease::InQuad));
    way.Append(play("[CC-Audio] bar_put"));
    return way;
}

void LeaderboardList::Update() {
    const auto* row = player ? player->Object().Rectangle() : nullptr;
    const bool isBelow = row && KeepsPlayerInSight &&
                         TransformBoundsTo(*row, scroll->Viewport()).y + rowHeight / 2 < scroll->Viewport().OwnRect().y;
    ownRow->Object().SetActive(isBelow);
    if (player) player->Object().SetActive(!isBelow);
}

} // namespace Dodi
