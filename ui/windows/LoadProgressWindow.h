#pragma once

#include "ui/frames/BaseFrame.h"

namespace Engine {
class RectTransform;
class Text;
} // namespace Engine

namespace Dodi {

/// Shows the progress of a download that the player waits for. Closing the window means to stop waiting.
class LoadProgressWindow final : public BaseFrame {
public:
    static constexpr std::int64_t Unknown = -1; // bytes

    void SetProgress(float value, std::int64_t downloadedBytes = Unknown, std::int64_t totalBytes = Unknown) const;

    /// Shows a text to read while waiting.
    void SetQuotes(const std::string& quotes) const;

    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::Text> progressLabel, quotesLabel;
    Engine::Ref<Engine::RectTransform> bar;
};

} // namespace Dodi
