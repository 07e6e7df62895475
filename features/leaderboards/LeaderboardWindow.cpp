/*
 * Shows the standings of a competition and turns touches on its buttons into signals or into
 * closing the frame. Show() starts a page afresh: it fills the widgets, scrolls the table and runs
 * the player's climb, while Refresh() only refills them when no climb is under way. Both go
 * through Fill(), which copies button, wayOut and closesItself from the page, and these members
 * later decide what a press or the back button does. One sequence holds the climb and, if the page
 * asks for it, the automatic closing after it.
 */
#include "features/leaderboards/LeaderboardWindow.h"

#include "app/configs/FeatureRecords.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Sprite.h"
#include "engine/motion/Moves.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "features/common/EventWidget.h"
#include "ui/frames/UiManager.h"
#include "ui/rewards/PaidRewards.h"
#include "ui/widgets/LiveText.h"
#include "ui/widgets/Tooltips.h"
#include "widgets/Counter.h"
#include "widgets/Effects.h"

#include <algorithm>
#include <utility>

namespace Dodi {

using Engine::App;

void LeaderboardWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, timer, ending, list, panel, result, resultPlace, picture, resultPrize, claimText, infoButton, claimButton,
           leaveButton, tooltip, skipArea, header, headerPunch, punchPower, punchDuration, punchDEase, footerOutOffset,
           appearDelay, endDelay, coins, prizeSound, endSound, claimSprite, closeSprite, claimMaterial, closeMaterial,
           prizesStayInTable);
}

void LeaderboardWindow::OnInitialize() {
    // Both values are the layout's originals. PlayEntranceAfterLevel() moves the footer and Fill()
    // resizes the panel, so they have to be read before either runs.
    footerPosition = claimButton->Object().Rectangle()->AnchoredPosition();
    if (panel) fullHeight = panel->Height();
    clicks += infoButton->Clicked.Subscribe([this] { InfoPressed.Raise(); });
    if (coins) clicks += coins->Button()->Clicked.Subscribe([this] { CoinsPressed.Raise(); });
    clicks += skipArea->Clicked.Subscribe([this] { Ui().HideActiveFrame(*this); });
    clicks += claimButton->Clicked.Subscribe([this] { Press(); });
    if (leaveButton) clicks += leaveButton->Clicked.Subscribe([this] { Ui().HideActiveFrame(*this); });
}

void LeaderboardWindow::Press() {
    // Without the lock, the press is dropped: nothing is raised and the window stays.
    if (!Ui().TryToLockChannel()) return;
    if (button == Button::Leave) return Ui().HideActiveFrame(*this);
    if (button == Button::Play)
        PlayPressed.Raise();
    else
        ClaimPressed.Raise();
}

std::function<void()> LeaderboardWindow::OnCloseRequestedByBackButton() {
    if (wayOut == LeaderboardPage::WayOut::None) return nullptr;
    return [this] { Ui().HideActiveFrame(*this); };
}

void LeaderboardWindow::ShowStart() const {
    for (Engine::SceneObject* part : {&timer->Object(), &claimButton->Object()}) {
        PlayEffect("ui/Sparks", *part);
        Engine::PunchScale(*part, Base::Vector3::One * punchPower, punchDuration).SetEase(punchDEase).TieTo(*part);
    }
}

void LeaderboardWindow::SetPrizeSource(PaidRewards& paid) const {
    // The first row is the source only if the list has a first prize; otherwise the prize above
    // the table is used even with prizesStayInTable.
    if (const auto* firstPrize = prizesStayInTable ? list->FirstPrize() : nullptr)
        paid.from = firstPrize->Position();
    else
        paid.source = &resultPrize->VisibleObject();
}

void LeaderboardWindow::Refresh(const LeaderboardPage& page) {
    if (!climbing.Exists()) Fill(page, true);
}

void LeaderboardWindow::Fill(const LeaderboardPage& page, bool glides) {
    button = page.button;
    wayOut = page.wayOut;
    closesItself = page.closesItself;
    list->KeepsPlayerInSight = !page.isOver;
    list->FirstPrizeText = page.firstPrizeText;
    list->Fill(page.players, page.prizes, tooltip.Get(), glides);
    // Adds what the list lacks, up to the height from the layout: at a height of 500 with 200
    // missing and a full height of 600, the panel gets 600.
    if (panel) panel->SetHeight(std::min(panel->Height() + list->MissingHeight(), fullHeight));
    const auto player =
        std::ranges::find(page.players, LocalLeaderboard::PlayerId(), &LeaderboardPlayerResultInfo::userId);
    // 0 stands for a player who is not among page.players. Real places start at 1.
    const int place = player == page.players.end() ? 0 : player->position;
    for (const auto& time : {timer, ending}) time->Show(page.timeLeft);
    timer->Object().SetActive(!page.isOver);
    result->SetActive(page.isOver);
    resultPlace->SetText("#" + std::to_string(place));
    const bool isWinner = button == Button::Claim && place <= list->PrizePlaces();
    // Guards the index below: with three prizes, place 3 reads prizes[2], while place 4 or 0
    // leaves the picture visible.
    const bool hasPrize = isWinner && place > 0 && place <= std::ssize(page.prizes) && !prizesStayInTable;
    picture->SetActive(!hasPrize);
    if (hasPrize) {
        FeatureRewardPackConfig prize = page.prizes[static_cast<std::size_t>(place - 1)];
        if (page.isPrizeOpen) prize.PackRewardViewId.clear();
        resultPrize->Show(prize, tooltip.Get());
    } else {
        resultPrize->Hide();
    }
    const bool hasCross = wayOut == LeaderboardPage::WayOut::Cross;
    closeButton->Object().SetActive(hasCross);
    infoButton->Object().SetActive(page.hasRules);
    if (coins) coins->Button()->SetInteractable(hasCross);
    skipArea->Object().SetActive(closesItself);
    claimButton->Object().SetActive(button != Button::None);
    const bool isForPlaying = button == Button::Play;
    // The text follows isWinner and not the button alone. With Claim, ten prize places and place
    // 12, the button says exit and gets the look for leaving, yet Press() still raises
    // ClaimPressed.
    claimText->SetText(Engine::Translate(isWinner       ? "buyboosterswindow.claim"
                                         : isForPlaying ? "match3.briefing.play"
                                                        : "common.exit"));
    const bool isForLeaving = !isWinner && !isForPlaying;
    // An unset sprite or material is skipped and the button keeps what it had. If a template sets
    // only one of a pair, that one also stays for later pages.
    if (const auto& sprite = isForLeaving ? closeSprite : claimSprite)
        claimButton->Object().Get<Engine::Image>()->SetSprite(sprite);
    if (const auto& material = isForLeaving ? closeMaterial : claimMaterial) claimText->SetMaterial(material);
}

void LeaderboardWindow::PlayEntranceAfterLevel() const {
    headerPunch.Scale(*header).SetDelay(appearDelay).TieTo(*header);
    Engine::SceneObject& footer = claimButton->Object();
    // An earlier entrance may have stopped halfway. The footer returns to its recorded place
    // before its local position is read as the goal, or the goal itself would drift.
    footer.Rectangle()->SetAnchoredPosition(footerPosition);
    const Base::Vector3 position = footer.LocalPosition();
    footer.SetLocalPosition(position + footerOutOffset);
    Engine::MoveLocalTo(footer, position, 0.3f)
        .SetEase(Engine::Ease::OutBack)
        .SetDelay(0.25f)
        .TieTo(Object(), Engine::WhenGone::CompleteWhenNotLive);
}

void LeaderboardWindow::Show(const LeaderboardPage& page) {
    // Stops the old sequence first, so that neither its climb nor a closing that it still carries
    // runs into the new page.
    climbing.Kill();
    Fill(page, false);
    // The exchange happens only for a finished competition, and it stores the new name while
    // comparing the old one, so the same result stays silent the next time. Fill() has to run
    // before this, because the sound depends on button.
    if (page.isOver && std::exchange(announcedCompetition, page.competition) != page.competition)
        PlaySound(button == Button::Claim ? prizeSound : endSound);
    using enum LeaderboardPage::Begins;
    list->ScrollToTop();
    if (page.begins == AtThePlayer) list->ScrollToPlayer();
    if (page.begins == WithThePlayerLast) list->ScrollDownToPlayer();
    climbing = list->Climb(page.previousPlace, page.newPoints);
    if (page.isOver && page.begins != WithThePlayerLast) list->ScrollToPlayer(0.5f);
    if (page.newPoints > 0) PlayEntranceAfterLevel();
    // Appended to the climb, so the pause counts from its end. OnHide() kills the sequence, so a
    // window closed earlier by a touch is not hidden again later.
    if (closesItself) climbing.AppendPause(endDelay).Append([this] { Ui().HideActiveFrame(*this); });
}

} // namespace Dodi
