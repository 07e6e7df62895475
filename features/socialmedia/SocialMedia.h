#pragma once

#include "engine/drawing/Sprite.h"
#include "features/GameFeature.h"

namespace Engine {
class Button;
class Image;
} // namespace Engine

namespace Dodi {

enum class SocialMediaType : std::int32_t { Facebook, Instagram };
ENUM_NAMES(SocialMediaType, Facebook, Instagram);

/// Pictures of the social networks, one for each place in the game.
class SocialMediaViewConfig final : public Engine::Config {
public:
    struct MediaViewData {
        SocialMediaType MediaType{};
        std::shared_ptr<Engine::Sprite> SettingsButtonIcon, AnnouncePhoneIcon, AnnounceLikeIcon, NoInternetIcon;
        void Describe(Base::Fields& f);
    };
    std::vector<MediaViewData> ViewData;

    void Describe(Base::Fields& f) override { FIELDS(f, ViewData); }
};

class SocialMediaFeatureRemoteConfig final
    : public RemoteConfigForControllerWithInstance<SocialMediaFeatureRemoteConfig> {
public:
    /// Page of the game in a social network, and the reward for the first visit.
    struct SocialMediaData {
        SocialMediaType Type{};
        std::string Url, ActionLocale, DescriptionLocale;
        std::vector<Dodi::RewardInfo> RewardInfo;
        void Describe(Base::Fields& f);
    };
    std::vector<SocialMediaData> SocialMedias;
    std::vector<std::string> FacebookIgnoreCountryCodes; // countries without access to the pages
    Engine::AssetLink<SocialMediaViewConfig> ViewConfig; // may be part of a download package

    /// Returns the pictures of a network. They are null if the config has none.
    SocialMediaViewConfig::MediaViewData PicturesOf(SocialMediaType type) const;

    void Describe(Base::Fields& f) override;
};

enum class SocialMediaEventState : std::int32_t { None, InProgress, Completed };

class SocialMediaStorage final : public StorageItem {
public:
    static constexpr std::string_view StorageTypeName = "SocialMedia";
    static constexpr int StorageVersion = 1;

    SocialMediaEventState State = SocialMediaEventState::None;
    std::vector<SocialMediaType> VisitedMedias;
    void Describe(Base::Fields& f) override { f("State", State)("VisitedMedias", VisitedMedias); }
};

/// Button of a page on the settings screen.
class SocialMediaButton final : public Engine::Component {
public:
    Base::Signal<> Clicked;
    void RefreshView(std::shared_ptr<Engine::Sprite> sprite, const std::vector<RewardInfo>& rewards);
    void Describe(Base::Fields& f) override { FIELDS(f, icon, button, rewardViewSlot); }

private:
    Engine::Ref<Engine::Image> icon;
    Engine::Ref<Engine::Button> button;
    Engine::Ref<Engine::SceneObject> rewardViewSlot;
    Base::Connection click;
};

/// Rewards the player for the first visit to each of the game's pages in social networks.
class SocialMediaFeatureController final : public GameFeature<SocialMediaFeatureRemoteConfig, SocialMediaStorage>,
                                           public IEnterMetaHandler {
public:
    SocialMediaFeatureController(MainManager& game, const SocialMediaFeatureRemoteConfig& config)
        : GameFeature("SocialMediaFeatureController", game, config) {}

    void EnterMeta(GameState) override { RefreshButtons(); }

    std::vector<DeveloperCommand> DeveloperCommands() override;
    /// Forgets all visits.
    void Cheat_ResetState();

protected:
    bool IsNeedToBeActive() const override;
    void Begin() override;
    void End() override;
    std::vector<std::string> Windows() const override {
        return {"SocialMediaAnnounceWindow", "SocialMediaNoInternetWindow"};
    }

private:
    using Page = SocialMediaFeatureRemoteConfig::SocialMediaData;
    bool IsVisited(const Page& page) const;
    bool IsOffered(const Page& page) const;
    void RefreshButtons();
    void RemoveButtons();
    void Announce(const Page& page);
    void ShowNoInternetWindow(const Page& page);
    void Visit(const Page& page);
    void Pay(const Page& page, const std::vector<RewardInfo>& reward);

    Engine::Ref<Engine::SceneObject> buttons;
    Base::Connections clicks;
    Base::Connection countryChanges; // updates the buttons when the player's country changes
};

} // namespace Dodi
