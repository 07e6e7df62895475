#pragma once

#include "base/Math.h"
#include "base/Signal.h"
#include "engine/content/Config.h"
#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"
#include "ui/widgets/Skins.h"

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace Engine {
class Material;
class Sprite;
} // namespace Engine

namespace Dodi {

/// Skins of passes. The last part of each name is its season, and the name of its folder.
struct BattlePassSkinsId {
    static constexpr std::string_view Keys[] = {"battlepass.name.royal", "battlepass.name.jungle",
                                                "battlepass.name.halloween", "battlepass.name.christmas",
                                                "battlepass.name.christmasmerge"};
    /// Returns the skin after this one. After the last one, or an unknown one, comes the first.
    static std::string GetNextSkin(const std::string& currentSkin);
};

/// Keeps the skin of the monthly pass. Windows of other passes have a BattlePassSkinChangeRouter with their own.
class BattlePassSkinChangerManager {
public:
    static BattlePassSkinChangerManager& Instance();

    Base::Signal<> Changed;

    /// Unknown skins are ignored.
    void ApplySkin(const std::string& key);
    /// For developers: all passes have this skin until the game is closed.
    void TrySkin(const std::string& key);
    void SwitchSkin() { TrySkin(BattlePassSkinsId::GetNextSkin(CurrentSkin())); }
    /// Empty until the first skin is set.
    const std::string& CurrentSkin() const { return testSkin.empty() ? skin : testSkin; }
    /// Returns the skin that a pass has to show: `passSkin`, or CurrentSkin() if that is empty or a developer tries
    /// another skin.
    const std::string& SkinFor(const std::string& passSkin) const;

private:
    std::string skin, testSkin;
};

/// Gives a window the skin of one certain pass, with all objects below.
class BattlePassSkinChangeRouter final : public Engine::Component {
public:
    static void ApplySkin(Engine::SceneObject& window, const std::string& key);
    /// Returns the season that an object has to show, such as "halloween".
    static std::string SeasonAt(const Engine::SceneObject& object);

    void Describe(Base::Fields& f) override { FIELDS(f, viewName); }

protected:
    void Enabled() override;
    void Disabled() override { changes = {}; }

private:
    void ApplyToElements() const;

    std::string skin;
    std::string viewName; // entry of BattlePassSkinsConfig for all SkinConfigChangers below; empty = none
    Base::Connection changes;
};

/// Returns the picture from the season's folder, or else the common one. Null if there is neither.
std::shared_ptr<Engine::Sprite> PassPicture(const std::string& skin, const std::string& name);

/// Looks of the passes, by season. The fonts are for the numbers on rewards; the "completed" ones for claimed rewards.
class BattlePassSkinsConfig final : public BaseSkinsConfig {
public:
    using Font = Variants<TextStyle>;
    static std::shared_ptr<const BattlePassSkinsConfig> Get();

    Font freeNormalRewardSlotFont, freeCompletedRewardSlotFont, premiumNormalRewardSlotFont,
        premiumCompletedRewardSlotFont;

    /// Returns null if the font of the template stays.
    const TextStyle* Find(const std::string& season, bool isPremium, bool isCompleted) const;
    void Describe(Base::Fields& f) override {
        BaseSkinsConfig::Describe(f);
        FIELDS(f, freeNormalRewardSlotFont, freeCompletedRewardSlotFont, premiumNormalRewardSlotFont,
               premiumCompletedRewardSlotFont);
    }
};

/// Base class of components that change with the season.
class IBattlePassSkinChanger : public Engine::Component {
public:
    /// Does nothing while this component is disabled: templates disable those of a template that they are based on.
    void Apply() {
        if (IsEnabled()) ApplySeason(BattlePassSkinChangeRouter::SeasonAt(Object()));
    }

protected:
    void Enabled() override {
        changes = BattlePassSkinChangerManager::Instance().Changed.Subscribe([this] { Apply(); });
        Apply();
    }
    void Disabled() override { changes = {}; }
    virtual void ApplySeason(const std::string& season) = 0;

private:
    Base::Connection changes;
};

/// Shows the season's picture in the image beside it. Without a picture, the image is disabled.
class BattlePassSpriteSkinChanger final : public IBattlePassSkinChanger {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, picture); }

protected:
    void ApplySeason(const std::string& season) override;

private:
    std::string picture;
};

/// Changes colour, material and text of the graphic beside it. Seasons without an entry have the colour and material of
/// the template.
class BattlePassSkinChanger final : public IBattlePassSkinChanger {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, colors, materials, terms); }

protected:
    void ApplySeason(const std::string& season) override;

private:
    std::map<std::string, Base::Color> colors;
    std::map<std::string, std::string> materials, terms; // terms: keys of texts
    std::optional<Base::Color> usualColor;
    std::shared_ptr<Engine::Material> usualMaterial;
};

/// Shows objects and effects that belong to certain seasons.
class BattlePassSkinObjectChanger final : public IBattlePassSkinChanger {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, variants); }

protected:
    void ApplySeason(const std::string& season) override;

private:
    struct Variant {
        std::string key;
        Engine::Ref<Engine::SceneObject> object;
        void Describe(Base::Fields& f) { FIELDS(f, key, object); }
    };
    std::vector<Variant> variants;
};

} // namespace Dodi
