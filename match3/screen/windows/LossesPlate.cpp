/*
 * Turns the host's losses into at most two warnings. Warn() holds back while the current bubble is
 * still being read, then moves a counter that picks the list of losses first, a bubble brought by
 * one of them second, and nothing after that. Both bubbles go through Show(), which activates the
 * plate, starts the reading time and lets the switcher present the bubble. Hide() ends all this
 * but leaves the counter alone.
 */
#include "match3/screen/windows/LossesPlate.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Image.h"
#include "match3/screen/windows/UIWindowControlBase.h"
#include "match3/session/BrixMetaGame.h"

#include <algorithm>

namespace Puzzle::Match3 {

void LossItem::Describe(Base::Fields& f) { FIELDS(f, icon, amount); }

void LossesPlate::Describe(Base::Fields& f) { FIELDS(f, lossesBubble, sentence, root, lossTemplate, defaultTextColor); }

void LossPrizeBubble::Describe(Base::Fields& f) {
    FIELDS(f, prize, prizeProgress, prizePiece, prizeText, prizeCount, prizeAmount, descriptionLocalizationKey);
}

void LossPrizeBubble::Show(const LevelLoss& loss, const std::string& piecesTerm, int pieces) const {
    prize->SetSprite(loss.Prize);
    prizeAmount->SetText(loss.PrizeAmount);
    prizeText->SetText(Base::Format(Engine::Translate(descriptionLocalizationKey), Engine::Translate(piecesTerm)));
    prizeProgress->SetActive(pieces > 0);
    prizePiece->SetSprite(loss.Icon);
    // The one argument fills both places: 7 pieces read "7/7".
    prizeCount->SetText(Base::Format("{0}/{0}", pieces));
}

void LossesPlate::Hide() {
    // Comes before the event's copy is destroyed, since that copy may be the panel on show.
    bubbles.ForceSwitchPanel(nullptr);
    if (eventBubble) eventBubble->Object().Destroy();
    Object().SetActive(false);
    reading.End();
}

// Color::Clear means that the loss sets no color. A loss with a font material but no color keeps
// the color of the material; one with neither gets defaultTextColor. With both, the color tag
// encloses the material tag.
std::string LossesPlate::NameOf(const LevelLoss& loss) const {
    const bool hasColor = loss.TextColor != Base::Color::Clear;
    std::string name = Engine::Translate(loss.Name);
    if (!loss.TextFontMaterial.empty())
        name = Base::Format("<material=\"{0}\">{1}</material>", loss.TextFontMaterial, name);
    if (!hasColor && !loss.TextFontMaterial.empty()) return name;
    return Base::Format("<color={0}>{1}</color>", Base::ToHex(hasColor ? loss.TextColor : defaultTextColor), name);
}

bool LossesPlate::Warn(const IBrixMetaGame& host) {
    // True keeps the window open without moving the counter, so a hasty second tap can't skip a
    // warning.
    if (!reading.IsOver()) return true;
    const auto losses = host.GetLosses();
    if (losses.empty()) return false;
    switch (warningCount++) {
    case 0: ListLosses(losses); return true;
    case 1: return ShowBubbleOfEvent(losses);
    default: return false;
    }
}

/// Lists the first two; the host has sorted them by priority.
void LossesPlate::ListLosses(std::span<const LevelLoss> losses) {
    for (auto& child : root->Children()) child->Destroy();
    std::string names;
    // The limit also keeps first() within the span, which must hold at least as many elements as
    // it is asked for.
    for (const LevelLoss& loss : losses.first(std::min<std::size_t>(losses.size(), 2))) {
        if (!names.empty()) names += " " + Engine::Translate("m3_losses_and") + " ";
        names += NameOf(loss);
        const auto customTemplate = loss.View.empty() ? nullptr : Engine::App().content.Load<LossItem>(loss.View);
        auto& item = Engine::Copy(customTemplate ? *customTemplate : *lossTemplate, root.Get());
        item.icon->SetSprite(loss.Icon);
        item.amount->SetText(loss.Amount);
        // Runs last, so it can replace the icon and amount set above.
        if (loss.SetUp) loss.SetUp(item.Object());
    }
    sentence->SetText(Base::Format(Engine::Translate("m3_losses"), names));
    Show(*lossesBubble);
}

bool LossesPlate::ShowBubbleOfEvent(std::span<const LevelLoss> losses) {
    // Searches the whole list, not just the two losses that ListLosses() names; the first one with
    // a bubble wins.
    const auto loss = std::ranges::find_if(losses, [](auto& candidate) { return !candidate.Bubble.empty(); });
    const auto bubbleTemplate = loss == losses.end() ? nullptr : Engine::App().content.Load<Dodi::Panel>(loss->Bubble);
    if (!bubbleTemplate) return false;
    eventBubble = &Engine::Copy(*bubbleTemplate, &Object());
    if (loss->SetUpBubble) loss->SetUpBubble(eventBubble->Object());
    Show(*eventBubble);
    return true;
}

void LossesPlate::Show(Dodi::Panel& bubble) {
    Object().SetActive(true);
    reading.Begin();
    bubbles.SwitchPanel(&bubble);
}

} // namespace Puzzle::Match3
