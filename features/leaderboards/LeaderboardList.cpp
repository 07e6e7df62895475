/*
 * Draws a competition's ranking: single rows with name, score, place, badges and prize, and the
 * scrolling list that positions them. The list's Fill() copies a row template until there are
 * enough rows, fills each from the player data, then sets its prize and position from its place.
 * It also remembers which row belongs to the local player; the scrolling methods and the per-frame
 * update rely on that and on the number of filled rows. Update() then switches off rows outside
 * the viewport and decides whether the separate own row is shown.
 */
#include "features/leaderboards/LeaderboardList.h"

#include "app/configs/FeatureRecords.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Material.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiMoves.h"
#include "features/common/EventWidget.h"
#include "features/leaderboards/PlayerFace.h"
#include "features/leaderboards/WonPoints.h"
#include "meta/match3/Campaign.h"
#include "ui/rewards/RewardView.h"
#include "ui/widgets/ScrollFocus.h"
#include "ui/widgets/Tooltips.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <tuple>

namespace Dodi {

using Engine::App;

// Places 1 to 3 have texts of their own, so 2 looks up "leaderboard.place2". For any other number,
// including 0 and below, the general text is translated first and the number inserted afterwards.
std::string PlaceText(int place) {
    const bool isOnPodium = place >= 1 && place <= 3;
    return isOnPodium ? Engine::Translate(Base::Format("leaderboard.place{0}", place))
                      : Base::Format(Engine::Translate("leaderboard.place"), place);
}

// --- PlayerNameText

void PlayerNameText::Show(Engine::Text& text, const std::string& name, const std::string& style) {
    // The template's look is stored on the first call, before any style is applied. Later it would
    // be too late, because the text might already carry another player's style.
    if (!color) {
        color = text.GetColor();
        material = text.SharedMaterial();
    }
    const auto nameStyle =
        style.empty() ? nullptr : App().content.Load<PlayerNameStyle>("features/leaderboards/" + style);
    text.SetText(name);
    if (nameStyle) return nameStyle->style.ApplyTo(text);
    // Rows are refilled with other players, so a plain name has to undo colour, gradient and
    // material left by an earlier style.
    text.SetColor(*color);
    text.SetGradient(Base::Color(), Base::Color());
    text.SetMaterial(material);
}

// --- LeaderboardPlayerInfoControl

void LeaderboardPlayerInfoControl::Describe(Base::Fields& f) {
    FIELDS(f, face, playerName, place, score, prizeView, ownPlank, normalPlank, points, medals, scoreTerm, level,
           button);
    f("pointsIcon", pointsIcon, {.child = "Points/Icon"})("firstPlank", firstPlank,
                                                          {.child = "First"})("shadow", shadow, {.child = "Shadow"});
    FIELDS(f, firstName, firstScore, firstPlaceSize, rewards, keepsChests, plus, crowns, showsFreePlaces, opensProfile);
}

void LeaderboardPlayerInfoControl::Created() {
    // Remembers the template's size so that ShowPlace() can shrink a row again after it has left
    // the first place. If firstPlaceSize is zero, normalSize stays zero too, and rows are not
    // resized.
    if (firstPlaceSize != Base::Vector2()) normalSize = Object().Rectangle()->Size();
    if (!button) return;
    connections += button->Clicked.Subscribe([this] {
        // OnPressed is looked up at the time of the touch, so it may be set after Created().
        if (OnPressed)
            OnPressed();
        else
            Pressed().Raise(player);
    });
}

// The signal lives in one object held by the application and is shared by all rows. One
// subscription therefore hears touches on every row, and the argument tells which player was
// touched.
Base::Signal<const LeaderboardPlayerResultInfo&>& LeaderboardPlayerInfoControl::Pressed() {
    struct Touches {
        Base::Signal<const LeaderboardPlayerResultInfo&> pressed;
    };
    return App().The<Touches>().pressed;
}

// Can be called repeatedly on the same row. Face and name are redone only if the player's identity
// has changed, while score, level, prize and place are refreshed on each call.
void LeaderboardPlayerInfoControl::Fill(const LeaderboardPlayerResultInfo& info, const FeatureRewardPackConfig* prize,
                                        RewardListTooltip* chestTooltip) {
    const auto identity = [](const LeaderboardPlayerResultInfo& data) {
        return std::tie(data.userId, data.userName, data.avatarId, data.userFrameColor, data.userNameColor);
    };
    // Has to run before `player` is overwritten, as it compares the old data with the new. The
    // isFilled flag makes the first call count as a change, even if the new data equals the
    // default, empty player.
    const bool isSame = std::exchange(isFilled, true) && identity(player) == identity(info);
    player = info;
    const bool isKnown = !info.userId.empty(), isPlayer = isKnown && info.userId == LocalLeaderboard::PlayerId();
    face->Object().SetActive(isKnown || showsFreePlaces);
    if ((isKnown || showsFreePlaces) && !isSame) face->Show(info);
    if (!isSame) ShowName();
    ShowScore(info.score);
    points->SetActive(isKnown || showsFreePlaces);
    if (level) level->SetText(LevelName(info.level));
    // Evaluated only here: OnPressed and the handlers of Pressed() have to be in place before
    // Fill() for the button to react.
    if (button) button->SetEnabled(OnPressed || (opensProfile && isKnown && Pressed().HasHandlers()));
    ownPlank->SetActive(isPlayer);
    normalPlank->SetActive(!isPlayer);
    ShowPrize(prize, chestTooltip);
    ShowPlace(info.position);
    Lift(false);
}

// Splits the prize between two displays. Without a `rewards` list, or with exactly one reward, the
// prize goes to prizeView. Several rewards go to the list, with prizeView showing the chest if
// there is one; with keepsChests, such a prize appears in prizeView alone. For example, three
// rewards without a chest fill the list and hide prizeView.
void LeaderboardPlayerInfoControl::ShowPrize(const FeatureRewardPackConfig* prize, RewardListTooltip* chestTooltip,
                                             const std::string& text) const {
    const bool hasChest = prize && !prize->PackRewardViewId.empty();
    const bool standsAlone = prize && (!rewards || prize->RewardInfos.size() == 1); // in prizeView
    const bool isListed = prize && !standsAlone && !(keepsChests && hasChest);
    if (rewards) {
        const auto views =
            ShowRewards(*rewards, "ui/Reward", isListed ? prize->RewardInfos : std::vector<RewardInfo>());
        // Starts at 1 so that a sign stands before each reward except the first: three rewards get
        // two signs. Taking over the sibling index of a reward puts the sign directly in front of
        // it.
        for (std::size_t i = 1; plus && i < views.size(); ++i)
            Engine::Copy(*plus, rewards.Get()).SetSiblingIndex(views[i]->Object().SiblingIndex());
    }
    if (!prizeView) return;
    if (standsAlone || hasChest)
        prizeView->Show(*prize, chestTooltip, text);
    else
        prizeView->Hide();
    if (OnPressed) prizeView->LetTouchesThrough(); // touches are for the whole row
}

Engine::SceneObject* LeaderboardPlayerInfoControl::Prize() const {
    return prizeView && prizeView->Object().IsActive() ? &prizeView->Object() : nullptr;
}

void LeaderboardPlayerInfoControl::Lift(bool isUp) const {
    if (shadow) shadow->SetActive(isUp);
}

// A missing user name is replaced by a translated term, chosen by whether the id is empty, the
// local player's or someone else's. The name for the first place gets the text only, without the
// player's name style.
void LeaderboardPlayerInfoControl::ShowName() {
    const bool isPlayer = player.userId == LocalLeaderboard::PlayerId();
    const char* term = player.userId.empty() ? "leaderboard.searching"
                       : isPlayer            ? "leaderboard.you"
                                             : "leaderboard.somebody";
    const std::string name = player.userName.empty() ? Engine::Translate(term) : player.userName;
    nameText.Show(*playerName, name, player.userNameColor);
    if (firstName) firstName->SetText(name);
}

void LeaderboardPlayerInfoControl::ShowNumber(int number) {
    shownPlace = number;
    place->SetText(std::to_string(number));
}

// Besides the number, this switches everything that depends on the place. It reads `player` for
// the crowns, so Fill() stores the player before calling it.
void LeaderboardPlayerInfoControl::ShowPlace(int number) {
    ShowNumber(number);
    const bool isFirst = number == 1;
    if (firstPlank) firstPlank->SetActive(isFirst);
    // Each pair holds the normal text and its counterpart for the first place. Where the
    // counterpart is missing, the normal text stays visible on all places.
    for (const auto& [normal, first] : {std::pair(playerName, firstName), std::pair(score, firstScore)}) {
        if (!first) continue;
        normal->Object().SetActive(!isFirst);
        first->Object().SetActive(isFirst);
    }
    if (normalSize != Base::Vector2()) Object().Rectangle()->SetSize(isFirst ? firstPlaceSize : normalSize);
    // Badge i belongs to place i + 1. Place 0, or one beyond the end of the list, hides them all;
    // that is how a row without a player gets no crown.
    const auto showOnly = [](const auto& badges, int place) {
        for (std::size_t i = 0; i < badges.size(); ++i) badges[i]->SetActive(static_cast<int>(i) == place - 1);
    };
    showOnly(medals, number);
    showOnly(crowns, player.userId.empty() ? 0 : number);
}

// Builds the number first, then puts it into the translated term: value 3 with goal 8 gives "3/8".
// An empty scoreTerm leaves the number alone, and a term without translation falls back to "Score
// {0}".
void LeaderboardPlayerInfoControl::ShowScore(int value, int goal) const {
    const std::string points = goal > 0 ? Base::Format("{0}/{1}", value, goal) : std::to_string(value);
    const std::string* translation = App().languages.Find(scoreTerm);
    const std::string format = scoreTerm.empty() ? "{0}" : translation ? *translation : "Score {0}";
    for (const auto& text : {score, firstScore})
        if (text) text->SetText(Base::Format(format, points));
}

// --- LeaderboardList

void LeaderboardList::Describe(Base::Fields& f) {
    FIELDS(f, scroll, rowSample, ownRow, wonPoints, rowHeight, firstRowExtra, ownRowRoom, bottomPaddingFull,
           bottomPaddingComplete, reverseOrder, scrollsByShare, prizePlaces, climb, positionSwitchMoveDuration,
           positionSwitchScaleDuration);
}

void LeaderboardList::Created() {
    if (!ownRow) return;
    ownRow->OnPressed = [this] { ScrollToPlayer(0.5f); };
    ownRowPosition = ownRow->Object().LocalPosition();
}

Base::Vector2 LeaderboardList::RowPosition(float place) const {
    const float extra = firstPlace == 1 ? firstRowExtra : 0;
    const float distance =
        rowHeight * (place - static_cast<float>(firstPlace) + 0.5f) + extra * std::clamp(place - 0.5f, 0.5f, 1.0f);
    return {0, reverseOrder ? distance - rowHeight * static_cast<float>(filled) - extra : -distance};
}

// Gives null for places below 1, beyond prizePlaces or beyond the stored prizes. The pointer leads
// into `prizes`, so it is valid only until the next Fill().
const FeatureRewardPackConfig* LeaderboardList::PrizeOf(int place) const {
    return place > 0 && place <= std::min<std::ptrdiff_t>(prizePlaces, std::ssize(prizes))
               ? &prizes[static_cast<std::size_t>(place - 1)]
               : nullptr;
}

void LeaderboardList::ShowPrizeOf(int place, const LeaderboardPlayerInfoControl& row) const {
    row.ShowPrize(PrizeOf(place), tooltip.Get(), place == 1 ? FirstPrizeText : "");
}

void LeaderboardList::Fill(const Players& players, std::span<const FeatureRewardPackConfig> newPrizes,
                           RewardListTooltip* chestTooltip, bool glides) {
    // Finishes a running switch first, so that the positions read below are not taken halfway
    // through it.
    switching.CompleteAll();
    std::map<std::string, Base::Vector2> oldPositions;
    // Uses `filled` and the user ids of the previous call, so it must run before either is
    // overwritten.
    for (std::size_t i = 0; glides && i < filled; ++i)
        oldPositions[rows[i]->UserId()] = rows[i]->Object().Rectangle()->AnchoredPosition();
    oldPositions.erase(""); // rows without a player
    Engine::RectTransform& content = *scroll->Content();
    content.SetHeight(rowHeight * static_cast<float>(players.size()) + firstRowExtra +
                      (KeepsPlayerInSight ? bottomPaddingFull : bottomPaddingComplete));
    while (rows.size() < players.size()) rows.emplace_back(&Engine::Copy(*rowSample, &content.Object()));
    prizes.assign(newPrizes.begin(), newPrizes.end());
    tooltip = chestTooltip;
    if (wonPoints) wonPoints->Object().SetActive(false);
    // RowPosition() reads `filled` and `firstPlace`, so both must be set before the loop positions
    // any row. The first entry has to hold the list's first place, since the other rows are
    // measured from it.
    filled = players.size();
    firstPlace = players.empty() ? 1 : players.front().position;
    player = nullptr;
    playerPlace = 0;
    for (std::size_t i = 0; i < rows.size(); ++i) {
        rows[i]->Object().SetActive(i < filled);
        // Surplus rows from a longer list are kept inactive for reuse.
        if (i >= filled) continue;
        rows[i]->Fill(players[i]);
        // The row's Fill() was called without a prize and has cleared it, so the prize has to be
        // set afterwards.
        ShowPrizeOf(players[i].position, *rows[i]);
        Engine::RectTransform& row = *rows[i]->Object().Rectangle();
        const Base::Vector2 position = RowPosition(static_cast<float>(players[i].position));
        // Stops earlier animations of this row, which would otherwise go on changing the position,
        // scale and rotation set below.
        App().tweens.KillAll(rows[i]->Object());
        rows[i]->Object().SetLocalScale(Base::Vector3::One);
        rows[i]->Object().SetLocalEuler({});
        const auto oldPosition = oldPositions.find(players[i].userId);
        // A row whose player was listed before starts at that player's old position, even if
        // another row object showed them. New players, and all rows without `glides`, appear at
        // their place at once.
        row.SetAnchoredPosition(oldPosition == oldPositions.end() ? position : oldPosition->second);
        if (oldPosition != oldPositions.end() && oldPosition->second != position)
            Engine::MoveAnchoredTo(row, position, 0.45f)
                .SetEase(Engine::Ease::InOutSine)
                .SetTag(rows[i]->Object())
                .TieTo(rows[i]->Object());
        if (players[i].userId != LocalLeaderboard::PlayerId()) continue;
        player = rows[i];
        playerPlace = oldPlace = players[i].position;
        playerScore = players[i].score;
        if (!ownRow) continue;
        ownRow->Fill(players[i], PrizeOf(playerPlace), chestTooltip);
        if (!glides) ownRow->Object().SetLocalPosition(ownRowPosition);
    }
}

void LeaderboardList::ScrollToTop(float seconds) const {
    if (seconds <= 0) return scroll->SetPosition({0, 1});
    Engine::ScrollTo(*scroll, Engine::Axis::Vertical, 1, seconds).TieTo(scroll->Object());
}

void LeaderboardList::ScrollToPlayer(float seconds) const {
    if (!player) return;
    if (seconds <= 0) return ScrollToCenter(*scroll, *player->Object().Rectangle());
    if (scrollsByShare) {
        // Share of the list above the player's row: place 5 in a list of 20 that begins with 1
        // gives 0.2, so the target is 0.8, as 1 is the top. `filled` cannot be 0 here, because
        // `player` is set only for a filled row.
        const float position = static_cast<float>(playerPlace - firstPlace) / static_cast<float>(filled);
        return void(Engine::ScrollTo(*scroll, Engine::Axis::Vertical, reverseOrder ? position : 1 - position, seconds)
                        .TieTo(scroll->Object()));
    }
    DOScrollToTarget(*scroll, *player->Object().Rectangle(), seconds).TieTo(Object());
}

void LeaderboardList::ScrollDownToPlayer() const {
    const float missingHeight = MissingHeight();
    if (!player || missingHeight <= 0) return;
    // Distance from the content's lower end to the row's lower edge. With a content of 2000, a
    // viewport of 1000, rows of 164 and the row's middle at -1400, it is 518, which gives scroll
    // position 0.518. Clamping keeps rows near either end from scrolling past it.
    const float below =
        scroll->Content()->Height() + player->Object().Rectangle()->AnchoredPosition().y - rowHeight / 2;
    scroll->SetPosition({0, std::clamp(below / missingHeight, 0.0f, 1.0f)});
}

float LeaderboardList::MissingHeight() const {
    return scroll->Content()->Height() - scroll->Viewport().OwnRect().height;
}

// Subtracting the rectangle's own y makes the result count from the viewport's lower edge,
// whatever its pivot is.
float LeaderboardList::ListTop() const {
    return TransformBoundsTo(*scroll->Content(), scroll->Viewport()).Max().y - scroll->Viewport().OwnRect().y;
}

float LeaderboardList::RowCenter(const LeaderboardPlayerInfoControl& row) const {
    return ListTop() + row.Object().Rectangle()->AnchoredPosition().y;
}

bool LeaderboardList::IsVisible(const LeaderboardPlayerInfoControl& row) const {
    const float height = RowCenter(row);
    // The margin of one row height on both sides keeps partly visible rows included.
    return height > -rowHeight && height < scroll->Viewport().OwnRect().height + rowHeight;
}

bool LeaderboardList::IsPlayerBelow() const {
    // Compares the two rows on screen: once the player's row in the list has scrolled up to the
    // height of the own row, the latter is no longer needed.
    return ownRow && player && KeepsPlayerInSight && ownRow->Object().Position().y > player->Object().Position().y;
}

/// Shows the player's own row at the bottom while its place is further down. Rows out of sight are inactive.
void LeaderboardList::Update() {
    const bool isBelow = IsPlayerBelow();
    if (ownRow) ownRow->Object().SetActive(isBelow);
    Engine::RectTransform& viewport = scroll->Viewport();
    // Runs only when the state changes, since the offset is added to the current one and would
    // pile up every frame. The second argument restores the old upper corner, so only the lower
    // edge moves.
    if (isBelow != std::exchange(isOwnRowShown, isBelow))
        viewport.SetOffsets(viewport.LowerLeftOffset() + Base::Vector2{0, isBelow ? ownRowRoom : -ownRowRoom},
                            viewport.LowerLeftOffset() + viewport.ExtraSize());
    // Measured after the viewport may have been resized, so the rows are tested against its new
    // height.
    const float top = ListTop(), maxHeight = viewport.OwnRect().height + rowHeight;
    for (std::size_t i = 0; i < filled; ++i) {
        // The position is known for inactive rows as well, which lets them be switched on again
        // when they scroll into view.
        const float height = top + rows[i]->Object().Rectangle()->AnchoredPosition().y;
        rows[i]->Object().SetActive(height > -rowHeight && height < maxHeight);
    }
}

} // namespace Dodi
