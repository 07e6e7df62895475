#pragma once

#include "engine/input/Keys.h"
#include "engine/scene/Ref.h"
#include "engine/time/OwnRoutine.h"
#include "sdk/ads/AdService.h"

#include <optional>
#include <set>

namespace Engine {
class SceneObject;
class Text;
} // namespace Engine

namespace Modules::General {

/// Key that closes an ad, and the result that is reported then.
struct AdCloseStatusHotKey {
    std::int32_t hotkey = static_cast<std::int32_t>(Engine::Key::Escape);
    AdActionResultType closeResultType = AdActionResultType::Success;
    void Describe(Base::Fields& f) { FIELDS(f, hotkey, closeResultType); }
};

struct AdModuleSettings {
    float firstLoadDelay = 1, reloadDelay = 2; // seconds
    std::vector<AdCloseStatusHotKey> hotKeys{{}};
    void Describe(Base::Fields& f) { FIELDS(f, firstLoadDelay, reloadDelay, hotKeys); }
};

/// Replacement for ad libraries on a desktop: shows a placeholder with a countdown until the player closes it.
class LocalAdNetwork final : public IAdNetwork {
public:
    struct BannerPlace {
        Base::Vector2 anchor, offset, size;
    };
    struct Settings {
        float LoadSeconds = 1, FilmSeconds = 10;
        float CloseSeconds = 3; // seconds until an interstitial can be closed
        std::string Picture;    // name of a sprite
        double Revenue = 0.01;  // of each ad except banners, in dollars
        std::string Country = "US";
        // Further settings, for the spare EditorAdvertisingService:
        bool UsesGameTime = false;
        std::map<AdModule, AdModuleSettings> Modules;
        std::function<BannerPlace()> Banner; // called for each banner
        void Describe(Base::Fields& f);
    };
    explicit LocalAdNetwork(Settings settings) : Options(std::move(settings)) {}
    ~LocalAdNetwork() override;

    Settings Options;
    /// Errors to simulate; empty: none.
    std::string LoadError, ShowError;
    Player CurrentPlayer; // as given to Start(), with the latest consent
    BannerStyle Banner;

    /// Whether an ad is open. Banners don't count.
    bool IsShowing() const { return isShowing; }
    /// Closes the ad. Without `result`, the time decides, as for a player: a video gives no reward before its end.
    void Close(std::optional<AdActionResultType> result = {});

    void Start(const std::string&, const Player& player, std::function<void()> onReady) override {
        CurrentPlayer = player;
        onReady();
    }
    void SetConsent(bool isGiven) override { CurrentPlayer.hasConsent = isGiven; }
    void SetBannerStyle(const BannerStyle& style) override { Banner = style; }
    std::string CountryCode() const override { return Options.Country; }
    void Load(AdModule module, const std::string& unitId, std::function<void(const LoadResult&)> done) override;
    void Show(AdModule module, const std::string& unitId, const std::string& placement,
              ShowCallbacks newCallbacks) override;
    void HideBanner() override;

private:
    void Draw(AdModule module, const std::string& placement);
    void DrawBanner(const std::string& placement);
    void CloseBanner(AdActionResultType result);
    /// Returns an empty connection if there are no keys for this kind of ads.
    Base::Connection ListenToKeys(AdModule module, std::function<void(AdActionResultType)> close) const;
    Engine::Routine Play(AdModule module);

    std::set<AdModule> loadedOnce;
    Base::Connections loading;
    Base::Connection keys, bannerKeys;
    ShowCallbacks callbacks, bannerCallbacks;
    bool isShowing = false;
    float remainingSeconds = 0;
    Engine::OwnRoutine playing;
    Engine::Ref<Engine::SceneObject> screen, banner;
    Engine::Ref<Engine::Text> countdown;
    Engine::Ref<Engine::SceneObject> closeButton;
};

} // namespace Modules::General
