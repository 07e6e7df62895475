#pragma once

#include "ui/frames/BaseFrame.h"

namespace Engine {
class RectTransform;
class Text;
} // namespace Engine

namespace Dodi {

/// Shows how far a download is that the player waits for. Whoever closes it gives up waiting.
class LoadProgressWindow final : public BaseFrame {
public:
    static constexpr std::int64_t Unknown = -1; // bytes

    void SetProgress(float value, std::int64_t downloadedBytes = Unknown, std::int64_t totalBytes = Unknown) const;

    /// Something to read meanwhile.
    void SetQuotes(const std::string& quotes) const;

    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::Text> progressLabel, quotesLabel;
    Engine::Ref<Engine::RectTransform> bar;
};

} // namespace Dodi
