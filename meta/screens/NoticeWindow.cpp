#include "meta/screens/NoticeWindow.h"

#include "engine/text/Text.h"

namespace Dodi {

void NoticeWindow::Describe(Base::Fields& f) {
    QuestionWindow::Describe(f);
    f("description", description)("acceptText", acceptText)("rewardsRoot", rewardsRoot)("rewardSample", rewardSample);
}

void NoticeWindow::Fill(const Notice& notice) {
    if (!notice.text.empty()) description->SetText(notice.text);
    if (!notice.button.empty()) acceptText->SetText(notice.button);
    if (rewardsRoot) ShowRewards(*rewardsRoot, *rewardSample, notice.rewards);
}

} // namespace Dodi
