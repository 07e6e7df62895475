#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"

namespace Engine {
class Image;
class Text;
} // namespace Engine

namespace Puzzle::Match3 {

class IBrixMetaGame;

/// One thing that running events would lose with the level.
class LossItem final : public Engine::Component {
public:
    Engine::Ref<Engine::Image> icon, prize;
    Engine::Ref<Engine::Text> amount;
    void Describe(Base::Fields& f) override;
};

/// Reminds a player who gives up of all that he would lose. It is not there when that is nothing.
class LossesPlate final : public Engine::Component {
public:
    /// Answers whether there is anything.
    bool Show(const IBrixMetaGame& host) const;
    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::SceneObject> root;
    Engine::Ref<LossItem> lossTemplate;
};

} // namespace Puzzle::Match3
