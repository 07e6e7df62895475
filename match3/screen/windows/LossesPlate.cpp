#include "match3/screen/windows/LossesPlate.h"

#include "engine/motion/Moves.h"
#include "engine/text/Text.h"
#include "engine/ui/Image.h"
#include "match3/screen/windows/UIWindowControlBase.h"
#include "match3/session/BrixMetaGame.h"

#include <utility>

namespace Puzzle::Match3 {

void LossItem::Describe(Base::Fields& f) { f("icon", icon)("prize", prize)("amount", amount); }
void LossesPlate::Describe(Base::Fields& f) { f("root", root)("lossTemplate", lossTemplate); }

void LossesPlate::Hide() {
    isTold = false;
    Object().SetActive(false);
}

bool LossesPlate::Warn(const IBrixMetaGame& host) {
    if (std::exchange(isTold, true)) return false;
    const auto losses = host.GetLosses();
    if (losses.empty()) return false;
    Object().SetActive(true);
    Engine::PopIn(Object(), 0.2f).TieTo(Object());
    SetItems(*root, *lossTemplate, losses, [](LossItem& item, const LevelLoss& loss) {
        item.icon->SetSprite(loss.Icon);
        item.amount->SetText(loss.Amount);
        item.prize->Object().Parent()->SetActive(loss.Prize != nullptr);
        item.prize->SetSprite(loss.Prize);
    });
    return true;
}

} // namespace Puzzle::Match3
