#include "features/battlepass/BattlePassSkins.h"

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

BattlePassSkinChangerManager& BattlePassSkinChangerManager::Instance() {
    return App().The<BattlePassSkinChangerManager>();
}

void BattlePassSkinChangerManager::ApplySkin(const std::string& skinId) {
    const bool isKnown = std::ranges::count(BattlePassSkinsId::Keys, skinId) > 0;
    if (IsSkinChangeLocked || !isKnown || skinId == skin) return;
    skin = skinId;
    Changed.Raise();
}

const TextStyle* BattlePassSkinsConfig::Find(bool isPremium, bool isCompleted) const {
    const Font& font = isPremium ? (isCompleted ? premiumCompletedRewardSlotFont : premiumNormalRewardSlotFont)
                                 : (isCompleted ? freeCompletedRewardSlotFont : freeNormalRewardSlotFont);
    const auto found = font.find(BattlePassSkinChangerManager::Instance().Season());
    return found == font.end() ? nullptr : &found->second;
}

std::shared_ptr<Engine::Sprite> BattlePassSkinChangerManager::Picture(const std::string& name) const {
    const std::string folder = "features/battlepass/";
    auto own = skin.empty() ? nullptr : App().content.Load<Engine::Sprite>(folder + Season() + "/" + name);
    return own ? own : App().content.Load<Engine::Sprite>(folder + name);
}

void BattlePassSpriteSkinChanger::Enabled() {
    changes = BattlePassSkinChangerManager::Instance().Changed.Subscribe([this] { Apply(); });
    Apply();
}

void BattlePassSpriteSkinChanger::Apply() const {
    auto& image = *Object().Get<Engine::Image>();
    const auto sprite = BattlePassSkinChangerManager::Instance().Picture(picture);
    image.SetEnabled(sprite != nullptr);
    if (sprite) image.SetSprite(sprite);
}

void BattlePassSkinChanger::Enabled() {
    changes = BattlePassSkinChangerManager::Instance().Changed.Subscribe([this] { Apply(); });
    Apply();
}

void BattlePassSkinChanger::Apply() {
    const std::string season = BattlePassSkinChangerManager::Instance().Season();
    auto& graphic = *Object().Get<Engine::Graphic>();
    if (!usualColor) {
        usualColor = graphic.GetColor();
        usualMaterial = graphic.SharedMaterial();
    }
    const auto color = colors.find(season);
    graphic.SetColor(color == colors.end() ? *usualColor : color->second);
    const auto material = materials.find(season);
    graphic.SetMaterial(material == materials.end() ? usualMaterial
                                                    : App().content.Load<Engine::Material>(material->second));
    if (const auto term = terms.find(season); term != terms.end())
        Object().Get<Engine::Text>()->SetText(Engine::Translate(term->second));
}

void BattlePassSkinObjectChanger::Enabled() {
    changes = BattlePassSkinChangerManager::Instance().Changed.Subscribe([this] { Apply(); });
    Apply();
}

void BattlePassSkinObjectChanger::Apply() const {
    for (const Variant& variant : variants)
        variant.object->SetActive(variant.key == BattlePassSkinChangerManager::Instance().Season());
}

} // namespace Dodi
