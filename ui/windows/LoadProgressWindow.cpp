/*
 * Shows the state of a download as a label text and as a bar sized by its share of the parent's
 * width.
 */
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
    constexpr float minVisible = 0.1f, minLength = 0.2f; // fractions of the whole bar
    progressLabel->SetText(LoadingText(downloadedBytes, totalBytes));
    bar->Object().SetActive(value >= minVisible);
    // From 0.1 up to 0.2 the bar keeps a fifth of the parent's width, so 0.15 looks like 0.2; 1.3
    // fills it exactly.
    bar->SetWidth(bar->ParentRectangle()->Width() * std::clamp(value, minLength, 1.0f));
}

void LoadProgressWindow::SetQuotes(const std::string& quotes) const { quotesLabel->SetText(quotes); }

} // namespace Dodi
