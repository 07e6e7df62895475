#include "ui/windows/LoadProgressWindow.h"

#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"
#include "engine/ui/RectTransform.h"
#include "ui/states/LoadingTask.h"

#include <algorithm>

namespace Dodi {

void LoadProgressWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, progressLabel, quotesLabel, bar);
}

void LoadProgressWindow::SetProgress(float value, std::int64_t downloadedBytes, std::int64_t totalBytes) const {
    constexpr float least = 0.1f, shortest = 0.2f; // no bar below `least`, and none shorter than `shortest`
    progressLabel->SetText(LoadingText(downloadedBytes, totalBytes));
    bar->Object().SetActive(value >= least);
    bar->SetWidth(bar->ParentRectangle()->Width() * std::clamp(value, shortest, 1.0f));
}

void LoadProgressWindow::SetQuotes(const std::string& quotes) const { quotesLabel->SetText(quotes); }

} // namespace Dodi
