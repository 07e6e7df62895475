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

/// Somebody's face in its frame: a picture of the game, or his own in the social network. Until that comes he is the
/// first letter of his name.
class PlayerFace final : public Engine::Component {
public:
    void Show(const LeaderboardPlayerResultInfo& player);
    /// Without a frame of his own he has the common one, and without an avatar that the game knows the usual
    /// one. Gold is for those with a special name.
    void Show(const std::string& avatarId, const std::string& frameId, bool hasGold = false);
    /// Who plays here.
    void ShowPlayer();
    void Describe(Base::Fields& f) override;

    /// Behind his letter; always the same one.
    static Base::Color GenerateColor(const std::string& userId);

private:
    Engine::Ref<Engine::Image> avatar, frame, letterBack;
    Engine::Ref<Engine::Text> letter;
    Engine::Ref<Engine::SceneObject> gold;
    Base::Connection pictures;
};

} // namespace Dodi
