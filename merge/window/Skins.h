#pragma once

#include "merge/rules/SaveData.h"
#include "ui/widgets/Skins.h"

namespace MergeGame {

/// Skins of the merge event. Their names are those of MergeSkinType.
class MergeSkinsConfig final : public Dodi::BaseSkinsConfig {};

/// Gives all elements below its object the skin of the running event, each time it is enabled.
class MergeSkinChangeRouter final : public Engine::Component {
public:
    /// Sets the skin of the event. Visible elements don't change before they are enabled again.
    static void SetCurrentSkin(MergeSkinType skin);
    /// Applies the current skin to all elements at once.
    static void RefreshCurrentSkin();
    void ApplySkin() const;

    void Describe(Base::Fields& f) override { FIELDS(f, skinsConfig, viewName); }

protected:
    void Enabled() override { ApplySkin(); }

private:
    std::shared_ptr<MergeSkinsConfig> skinsConfig;
    std::string viewName;
};

} // namespace MergeGame
