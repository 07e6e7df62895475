#pragma once

#include "base/Math.h"
#include "base/Signal.h"
#include "engine/content/Config.h"
#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"
#include "features/common/TextStyle.h"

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
};

/// The passes of some seasons look different: a picture in the folder of the season is there in place of the usual one.
class BattlePassSkinChangerManager {
public:
    static BattlePassSkinChangerManager& Instance();

    Base::Signal<> Changed;

    /// One that nobody knows changes nothing.
    void ApplySkin(const std::string& skinId);
    /// Empty before the first one.
    const std::string& CurrentSkin() const { return skin; }
    /// "halloween"
    std::string Season() const { return skin.substr(skin.rfind('.') + 1); }
    /// While the end of a merge event is told, the house must not change its clothes.
    bool IsSkinChangeLocked = false;
    /// Null when no pass has it now.
    std::shared_ptr<Engine::Sprite> Picture(const std::string& name) const;

private:
    std::string skin;
};

/// How the numbers of the rewards on a pass are written, by season: before they are taken, and after.
class BattlePassSkinsConfig final : public Engine::Config {
public:
    using Font = std::map<std::string, TextStyle>;
    Font freeNormalRewardSlotFont, freeCompletedRewardSlotFont, premiumNormalRewardSlotFont,
        premiumCompletedRewardSlotFont;

    /// As the present season has it; null when the template says it.
    const TextStyle* Find(bool isPremium, bool isCompleted) const;
    void Describe(Base::Fields& f) override {
        FIELDS(f, freeNormalRewardSlotFont, freeCompletedRewardSlotFont, premiumNormalRewardSlotFont,
               premiumCompletedRewardSlotFont);
    }
};

/// An image that changes with the season. It is not there while there is no picture for it.
class BattlePassSpriteSkinChanger final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, picture); }

protected:
    void Enabled() override;
    void Disabled() override { changes = {}; }

private:
    void Apply() const;

    std::string picture;
    Base::Connection changes;
};

/// How the graphic beside it looks in some seasons, and what it says. What is not told of one is as the template has
/// it.
class BattlePassSkinChanger final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, colors, materials, terms); }

protected:
    void Enabled() override;
    void Disabled() override { changes = {}; }

private:
    void Apply();

    std::map<std::string, Base::Color> colors;
    std::map<std::string, std::string> materials, terms; // of a text
    std::optional<Base::Color> usualColor;
    std::shared_ptr<Engine::Material> usualMaterial;
    Base::Connection changes;
};

/// Things and effects that are there in one season only.
class BattlePassSkinObjectChanger final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, variants); }

protected:
    void Enabled() override;
    void Disabled() override { changes = {}; }

private:
    struct Variant {
        std::string key;
        Engine::Ref<Engine::SceneObject> object;
        void Describe(Base::Fields& f) { FIELDS(f, key, object); }
    };
    void Apply() const;

    std::vector<Variant> variants;
    Base::Connection changes;
};

} // namespace Dodi
