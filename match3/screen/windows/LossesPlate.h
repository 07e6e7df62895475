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

/// Reminds a player who gives up of all that he would lose.
class LossesPlate final : public Engine::Component {
public:
    /// For a new question.
    void Hide();
    /// Answers whether he is told something now: once, and only when there is something.
    bool Warn(const IBrixMetaGame& host);
    void Describe(Base::Fields& f) override;

private:
    bool isTold = false;
    Engine::Ref<Engine::SceneObject> root;
    Engine::Ref<LossItem> lossTemplate;
};

} // namespace Puzzle::Match3
