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

/// What passes can look like. The end of each name is that of its folder.
struct BattlePassSkinsId {
    static constexpr std::string_view Keys[] = {"battlepass.name.royal", "battlepass.name.jungle",
                                                "battlepass.name.halloween", "battlepass.name.christmas",
                                                "battlepass.name.christmasmerge"};
    /// The first one after the last, and for one that nobody knows.
    static std::string GetNextSkin(const std::string& currentSkin);
};

/// What the pass of the house looks like now. Windows of another pass say so themselves.
class BattlePassSkinChangerManager {
public:
    static BattlePassSkinChangerManager& Instance();

    Base::Signal<> Changed;

    /// One that nobody knows changes nothing.
    void ApplySkin(const std::string& key);
    /// For developers: until the game is closed each pass looks so, whatever it says itself.
    void TrySkin(const std::string& key);
    void SwitchSkin() { TrySkin(BattlePassSkinsId::GetNextSkin(CurrentSkin())); }
    /// Empty before the first one.
    const std::string& CurrentSkin() const { return tried.empty() ? skin : tried; }
    /// What a pass wears that has this one.
    const std::string& SkinFor(const std::string& own) const;

private:
    std::string skin, tried;
};

/// On what shows one certain pass, be it that of the house or of a merge event: all below it wears its skin.
class BattlePassSkinChangeRouter final : public Engine::Component {
public:
    static void ApplySkin(Engine::SceneObject& window, const std::string& key);
    /// "halloween", for whatever stands there.
    static std::string SeasonAt(const Engine::SceneObject& place);

    void Describe(Base::Fields& f) override { FIELDS(f, viewName); }

protected:
    void Enabled() override;
    void Disabled() override { changes = {}; }

private:
    void ApplyToElements() const;

    std::string skin;
    std::string viewName; // of the config; empty: it describes nothing here
    Base::Connection changes;
};

/// That of the season, if it has one of its own in its folder. Null when no pass has such a picture then.
std::shared_ptr<Engine::Sprite> PassPicture(const std::string& skin, const std::string& name);

/// What else passes look like, by season. The numbers of their rewards are written one way before they are taken, and
/// another way after.
class BattlePassSkinsConfig final : public BaseSkinsConfig {
public:
    using Font = Variants<TextStyle>;
    static std::shared_ptr<const BattlePassSkinsConfig> Get();

    Font freeNormalRewardSlotFont, freeCompletedRewardSlotFont, premiumNormalRewardSlotFont,
        premiumCompletedRewardSlotFont;

    /// Null when the template says it.
    const TextStyle* Find(const std::string& season, bool isPremium, bool isCompleted) const;
    void Describe(Base::Fields& f) override {
        BaseSkinsConfig::Describe(f);
        FIELDS(f, freeNormalRewardSlotFont, freeCompletedRewardSlotFont, premiumNormalRewardSlotFont,
               premiumCompletedRewardSlotFont);
    }
};

/// Something that changes with the season.
class IBattlePassSkinChanger : public Engine::Component {
public:
    void Apply() { ApplySeason(BattlePassSkinChangeRouter::SeasonAt(Object())); }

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

/// An image. It is not there while there is no picture for it.
class BattlePassSpriteSkinChanger final : public IBattlePassSkinChanger {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, picture); }

protected:
    void ApplySeason(const std::string& season) override;

private:
    std::string picture;
};

/// How the graphic beside it looks in some seasons, and what it says. What is not told of one is as the template has
/// it.
class BattlePassSkinChanger final : public IBattlePassSkinChanger {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, colors, materials, terms); }

protected:
    void ApplySeason(const std::string& season) override;

private:
    std::map<std::string, Base::Color> colors;
    std::map<std::string, std::string> materials, terms; // of a text
    std::optional<Base::Color> usualColor;
    std::shared_ptr<Engine::Material> usualMaterial;
};

/// Things and effects that are there in one season only.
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
