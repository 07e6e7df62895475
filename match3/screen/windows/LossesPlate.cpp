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

void LossesPlate::Describe(Base::Fields& f) {
    FIELDS(f, lossesBubble, sentence, root, lossTemplate, most, defaultTextColor, prizeBubble);
}

void LossPrizeBubble::Describe(Base::Fields& f) {
    FIELDS(f, prize, prizeProgress, prizePiece, prizeText, prizeCount, prizeAmount);
}

void LossPrizeBubble::Show(const LevelLoss& loss) const {
    prize->SetSprite(loss.Prize);
    prizeAmount->SetText(loss.PrizeAmount);
    const std::string& term = loss.PrizeTerm.empty() ? "m3_losses_prize" : loss.PrizeTerm;
    prizeText->SetText(Base::Format(Engine::Translate(term), Engine::Translate(loss.Name)));
    prizeProgress->SetActive(loss.PrizeTarget > 0);
    prizePiece->SetSprite(loss.Icon);
    prizeCount->SetText(Base::Format("{0}/{0}", loss.PrizeTarget));
}

void LossesPlate::Hide() {
    warnings = 0;
    bubbles.ForceSwitchPanel(nullptr);
    if (ownBubble) ownBubble->Object().Destroy();
    Object().SetActive(false);
}

std::string LossesPlate::NameOf(const LevelLoss& loss) const {
    const bool hasColor = loss.TextColor != Base::Color::Clear;
    std::string name = Engine::Translate(loss.Name);
    if (!loss.TextFontMaterial.empty())
        name = Base::Format("<material=\"{0}\">{1}</material>", loss.TextFontMaterial, name);
    if (!hasColor && !loss.TextFontMaterial.empty()) return name;
    return Base::Format("<color={0}>{1}</color>", Base::ToHex(hasColor ? loss.TextColor : defaultTextColor), name);
}

bool LossesPlate::Warn(const IBrixMetaGame& host) {
    if (bubbles.IsSwitching()) return true; // nobody can have read it
    auto losses = host.GetLosses();
    if (losses.empty() || warnings > 1) return false;
    if (warnings++ > 0) {
        const auto best = std::ranges::find_if(losses, [](auto& loss) { return loss.Prize != nullptr; });
        if (best == losses.end()) return false;
        const auto own =
            best->PrizeView.empty() ? nullptr : Engine::App().content.Load<LossPrizeBubble>(best->PrizeView);
        if (own) ownBubble = &Engine::Copy(*own, &Object());
        const LossPrizeBubble& bubble = own ? *ownBubble : *prizeBubble;
        bubble.Show(*best);
        Show(*bubble.Object().Get<Dodi::PopInPanel>());
        return true;
    }
    losses.resize(std::min(losses.size(), static_cast<std::size_t>(most)));
    std::string names;
    for (const LevelLoss& loss : losses) {
        if (!names.empty()) names += " " + Engine::Translate("m3_losses_and") + " ";
        names += NameOf(loss);
    }
    sentence->SetText(Base::Format(Engine::Translate("m3_losses"), names));
    for (auto& child : root->Children()) child->Destroy();
    for (const LevelLoss& loss : losses) {
        const auto own = loss.View.empty() ? nullptr : Engine::App().content.Load<LossItem>(loss.View);
        auto& item = Engine::Copy(own ? *own : *lossTemplate, root.Get());
        item.icon->SetSprite(loss.Icon);
        item.amount->SetText(loss.Amount);
        if (loss.SetUp) loss.SetUp(item.Object());
    }
    Show(*lossesBubble);
    return true;
}

void LossesPlate::Show(Dodi::Panel& bubble) {
    Object().SetActive(true);
    bubbles.SwitchPanel(&bubble);
}

} // namespace Puzzle::Match3
