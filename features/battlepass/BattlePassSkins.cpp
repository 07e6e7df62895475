/*
 * Turns the name of a pass's skin into a season, and puts that season's pictures, colours, texts
 * and objects on the scene. The manager holds the monthly skin and a developer's test skin, while
 * a router on a window holds the skin of one certain pass. SkinFor() decides between them, and the
 * last part of the name then serves as folder name and as key of the variants. A new skin in the
 * manager raises Changed, upon which the enabled routers and changers look up their season again.
 */
#include "features/battlepass/BattlePassSkins.h"

#include "base/Find.h"
#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Material.h"
#include "engine/drawing/Sprite.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Image.h"

#include <algorithm>

namespace Dodi {

using Engine::App;

static bool IsKnown(const std::string& skin) { return Base::Contains(BattlePassSkinsId::Keys, skin); }
// "battlepass.name.jungle" gives "jungle". Without a dot, rfind() returns npos, and npos + 1 wraps
// to 0, so the whole name is returned and an empty one stays empty.
static std::string SeasonOf(const std::string& skin) { return skin.substr(skin.rfind('.') + 1); }

std::string BattlePassSkinsId::GetNextSkin(const std::string& currentSkin) {
    const auto current = std::ranges::find(Keys, currentSkin);
    // The end is tested first, because std::next() must not be called on it.
    const bool isLast = current == std::end(Keys) || std::next(current) == std::end(Keys);
    return std::string(isLast ? Keys[0] : *std::next(current));
}

BattlePassSkinChangerManager& BattlePassSkinChangerManager::Instance() {
    return App().The<BattlePassSkinChangerManager>();
}

void BattlePassSkinChangerManager::ApplySkin(const std::string& key) {
    if (!IsKnown(key) || key == skin) return;
    skin = key;
    Changed.Raise();
}

void BattlePassSkinChangerManager::TrySkin(const std::string& key) {
    if (!IsKnown(key)) return;
    testSkin = key;
    Changed.Raise();
}

// The result may refer to `passSkin` itself, so it must not be kept longer than the argument.
// SeasonAt() passes a temporary, but cuts the season out of it within the same expression.
const std::string& BattlePassSkinChangerManager::SkinFor(const std::string& passSkin) const {
    return testSkin.empty() && !passSkin.empty() ? passSkin : CurrentSkin();
}

void BattlePassSkinChangeRouter::ApplySkin(Engine::SceneObject& window, const std::string& key) {
    // The router is added even if the key is unknown; its empty skin then makes SkinFor() fall
    // back to the current one.
    auto& router = window.GetOrAdd<BattlePassSkinChangeRouter>();
    if (!IsKnown(key) || key == router.skin) return;
    // Must be stored before the changers run, because they read it back through SeasonAt().
    router.skin = key;
    for (auto* changer : window.GetAllBelow<IBattlePassSkinChanger>(Engine::Inactive::Too)) changer->Apply();
    router.ApplyToElements();
}

void BattlePassSkinChangeRouter::Enabled() {
    changes = BattlePassSkinChangerManager::Instance().Changed.Subscribe([this] { ApplyToElements(); });
    ApplyToElements();
}

void BattlePassSkinChangeRouter::ApplyToElements() const {
    const std::string season = SeasonAt(Object());
    const auto config = BattlePassSkinsConfig::Get();
    // A router that ApplySkin() has just added has no view name, so it serves the skin changers
    // but leaves the SkinConfigChangers alone.
    if (viewName.empty() || season.empty() || !config) return;
    for (auto* element : Object().GetAllBelow<SkinConfigChanger>(Engine::Inactive::Too)) {
        element->SetData(config, viewName);
        element->ApplySkin(season);
    }
}

std::string BattlePassSkinChangeRouter::SeasonAt(const Engine::SceneObject& object) {
    const auto* router = object.GetAbove<BattlePassSkinChangeRouter>();
    return SeasonOf(BattlePassSkinChangerManager::Instance().SkinFor(router ? router->skin : ""));
}

static std::shared_ptr<Engine::Sprite> LoadSprite(const std::string& season, const std::string& name) {
    const std::string folder = "features/battlepass/";
    auto seasonSprite = season.empty() ? nullptr : App().content.Load<Engine::Sprite>(folder + season + "/" + name);
    return seasonSprite ? seasonSprite : App().content.Load<Engine::Sprite>(folder + name);
}

std::shared_ptr<Engine::Sprite> PassPicture(const std::string& skin, const std::string& name) {
    return LoadSprite(SeasonOf(BattlePassSkinChangerManager::Instance().SkinFor(skin)), name);
}

std::shared_ptr<const BattlePassSkinsConfig> BattlePassSkinsConfig::Get() {
    return App().content.Load<BattlePassSkinsConfig>("features/battlepass/BattlePassSkinsConfig");
}

const TextStyle* BattlePassSkinsConfig::Find(const std::string& season, bool isPremium, bool isCompleted) const {
    const Font& font = isPremium ? (isCompleted ? premiumCompletedRewardSlotFont : premiumNormalRewardSlotFont)
                                 : (isCompleted ? freeCompletedRewardSlotFont : freeNormalRewardSlotFont);
    return season.empty() ? nullptr : GetCurrentVariant(font, season);
}

void BattlePassSpriteSkinChanger::ApplySeason(const std::string& season) {
    auto* const image = Object().Get<Engine::Image>();
    if (!image) return;
    const auto sprite = LoadSprite(season, picture);
    image->SetEnabled(sprite != nullptr);
    if (sprite) image->SetSprite(sprite);
}

void BattlePassSkinChanger::ApplySeason(const std::string& season) {
    auto* const graphic = Object().Get<Engine::Graphic>();
    if (!graphic) return;
    // The look of the template has to be saved before the first change, or a season's colour would
    // later pass for the usual one. The colour tells whether this was done, since the material may
    // be null.
    if (!usualColor) {
        usualColor = graphic->GetColor();
        usualMaterial = graphic->SharedMaterial();
    }
    const auto color = colors.find(season);
    graphic->SetColor(color == colors.end() ? *usualColor : color->second);
    const auto material = materials.find(season);
    graphic->SetMaterial(material == materials.end() ? usualMaterial
                                                     : App().content.Load<Engine::Material>(material->second));
    auto* const text = Object().Get<Engine::Text>();
    if (const auto term = terms.find(season); text && term != terms.end())
        text->SetText(Engine::Translate(term->second));
}

/// Several seasons may share an object.
void BattlePassSkinObjectChanger::ApplySeason(const std::string& season) {
    const Variant* found = Base::FindBy(variants, season, &Variant::key);
    // Objects are compared, not keys. If two seasons name the same object, both entries switch it
    // on, whereas a comparison of keys would let the entry of the other season hide it again. An
    // unknown season hides them all.
    const auto* const visibleObject = found ? found->object.Get() : nullptr;
    for (const Variant& variant : variants)
        if (variant.object) variant.object->SetActive(variant.object.Get() == visibleObject);
}

} // namespace Dodi
