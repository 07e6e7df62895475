#include "match3/screen/windows/LossesPlate.h"

#include "engine/text/Text.h"
#include "engine/ui/Image.h"
#include "match3/screen/windows/UIWindowControlBase.h"
#include "match3/session/BrixMetaGame.h"

namespace Puzzle::Match3 {

void LossItem::Describe(Base::Fields& f) { f("icon", icon)("prize", prize)("amount", amount); }
void LossesPlate::Describe(Base::Fields& f) { f("root", root)("lossTemplate", lossTemplate); }

bool LossesPlate::Show(const IBrixMetaGame& host) const {
    const auto losses = host.GetLosses();
    Object().SetActive(!losses.empty());
    SetItems(*root, *lossTemplate, losses, [](LossItem& item, const LevelLoss& loss) {
        item.icon->SetSprite(loss.Icon);
        item.amount->SetText(loss.Amount);
        item.prize->Object().Parent()->SetActive(loss.Prize != nullptr);
        item.prize->SetSprite(loss.Prize);
    });
    return !losses.empty();
}

} // namespace Puzzle::Match3
