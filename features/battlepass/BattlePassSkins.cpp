#include "features/battlepass/BattlePassSkins.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/drawing/Sprite.h"
#include "engine/ui/Image.h"

namespace Dodi {

using Engine::App;

BattlePassSkinChangerManager& BattlePassSkinChangerManager::Instance() {
    return App().The<BattlePassSkinChangerManager>();
}

void BattlePassSkinChangerManager::ApplySkin(const std::string& skinId) {
    const std::string newSeason = skinId.substr(skinId.rfind('.') + 1);
    if (newSeason == season) return;
    season = newSeason;
    Changed.Raise();
}

std::shared_ptr<Engine::Sprite> BattlePassSkinChangerManager::Picture(const std::string& name) const {
    const std::string folder = "features/battlepass/";
    auto own = season.empty() ? nullptr : App().content.Load<Engine::Sprite>(folder + season + "/" + name);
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

} // namespace Dodi
