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

/// A key that closes an ad, and how it went then.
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

/// Nobody brings ads to a computer. This shows a picture for as long as one would take, which the player closes as he
/// would close an ad.
class LocalAdNetwork final : public IAdNetwork {
public:
    struct BannerPlace {
        Base::Vector2 anchor, offset, size;
    };
    struct Settings {
        float LoadSeconds = 1, FilmSeconds = 10;
        float CloseSeconds = 3; // until an interstitial can be closed
        std::string Picture;    // the address of a sprite
        double Revenue = 0.01;  // in dollars, of each
        std::string Country = "US";
        // More exactly, for an EditorAdvertisingService.
        bool UsesGameTime = false;
        std::map<AdModule, AdModuleSettings> Modules;
        std::function<BannerPlace()> Banner; // asked each time
        void Describe(Base::Fields& f);
    };
    explicit LocalAdNetwork(Settings settings) : Options(std::move(settings)) {}
    ~LocalAdNetwork() override;

    Settings Options;
    /// What goes wrong; empty: nothing.
    std::string LoadError, ShowError;
    Player StartedFor;
    BannerLook Banner;

    bool IsShowing() const { return isShowing; }
    /// As the player does it: before its end a video brings him nothing. Whoever tries the game may say how it went.
    void Close(std::optional<AdActionResultType> result = {});

    void Start(const std::string&, const Player& player, std::function<void()> isUp) override {
        StartedFor = player;
        isUp();
    }
    void SetConsent(bool isGiven) override { StartedFor.hasConsent = isGiven; }
    void SetBannerLook(const BannerLook& look) override { Banner = look; }
    std::string CountryCode() const override { return Options.Country; }
    void Load(AdModule module, const std::string& unitId, std::function<void(const Loaded&)> done) override;
    void Show(AdModule module, const std::string& unitId, const std::string& placement, Viewer newViewer) override;
    void HideBanner() override;

private:
    void Draw(AdModule module, const std::string& placement);
    void DrawBanner(const std::string& placement);
    void CloseBanner(AdActionResultType result);
    /// None without keys of its own.
    Base::Connection ListenToKeys(AdModule module, std::function<void(AdActionResultType)> close) const;
    Engine::Routine Play(AdModule module);

    std::set<AdModule> loadedOnce;
    Base::Connections loading;
    Base::Connection keys, keysOfBanner;
    Viewer viewer, viewerOfBanner;
    bool isShowing = false;
    float left = 0; // seconds
    Engine::OwnRoutine playing;
    Engine::Ref<Engine::SceneObject> screen, banner;
    Engine::Ref<Engine::Text> countdown;
    Engine::Ref<Engine::SceneObject> closeButton;
};

} // namespace Modules::General
