#pragma once

#include "base/Math.h"
#include "base/Signal.h"
#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"

namespace Engine {
class Image;
class Text;
} // namespace Engine

namespace Dodi {

struct LeaderboardPlayerResultInfo;

/// Face of a player, in its frame: an avatar of the game, or the picture from the social network. Until that is loaded,
/// the first letter of the name is shown.
class PlayerFace final : public Engine::Component {
public:
    void Show(const LeaderboardPlayerResultInfo& player);
    /// Unknown frames and avatars are replaced by the default ones. `hasGold` is for players with a special name.
    void Show(const std::string& avatarId, const std::string& frameId, bool hasGold = false);
    /// Shows the player of this device.
    void ShowPlayer();
    void Describe(Base::Fields& f) override;

    /// Colour behind the letter; always the same for a player.
    static Base::Color GenerateColor(const std::string& userId);

private:
    Engine::Ref<Engine::Image> avatar, frame, letterBack;
    Engine::Ref<Engine::Text> letter;
    Engine::Ref<Engine::SceneObject> gold;
    Base::Connection avatarChanges;
};

} // namespace Dodi
