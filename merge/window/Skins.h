#pragma once

#include "merge/rules/SaveData.h"
#include "ui/widgets/Skins.h"

namespace MergeGame {

/// Its skins are those of items.
class MergeSkinsConfig final : public Dodi::BaseSkinsConfig {};

/// Gives all elements below it the skin of the running event, whenever they come.
class MergeSkinChangeRouter final : public Engine::Component {
public:
    /// Of the event; what is there already changes when it comes the next time.
    static void SetCurrentSkin(MergeSkinType skin);
    /// What is there already changes now.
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
