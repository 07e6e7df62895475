#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"
#include "widgets/PanelSwitcher.h"

#include <span>

namespace Engine {
class Image;
class Sprite;
class Text;
} // namespace Engine

namespace Puzzle::Match3 {

class IBrixMetaGame;
struct LevelLoss;

/// One thing that running events would lose with the level.
class LossItem final : public Engine::Component {
public:
    Engine::Ref<Engine::Image> icon;
    Engine::Ref<Engine::Text> amount;
    void Describe(Base::Fields& f) override;
};

/// For an event that says more of a prize: what a victory would bring, and the pieces for it, all there.
class LossPrizeBubble final : public Engine::Component {
public:
    /// The term names them as its sentence needs it.
    void Show(const LevelLoss& loss, const std::string& piecesTerm, int pieces) const;
    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::Image> prize, prizePiece;
    Engine::Ref<Engine::SceneObject> prizeProgress;
    Engine::Ref<Engine::Text> prizeText, prizeCount, prizeAmount;
    std::string descriptionLocalizationKey; // "{0}" in it are the pieces
};

/// Reminds a player who gives up of what he would lose. An event may have more to say then.
class LossesPlate final : public Engine::Component {
public:
    /// What he has been told he knows, also when he is asked again.
    void Hide();
    /// Answers whether he is told something more now.
    bool Warn(const IBrixMetaGame& host);
    void Describe(Base::Fields& f) override;

private:
    void ListLosses(std::span<const LevelLoss> losses);
    /// False when none has a bubble of its own.
    bool ShowBubbleOfEvent(std::span<const LevelLoss> losses);
    void Show(Dodi::Panel& bubble);
    std::string NameOf(const LevelLoss& loss) const;

    int warnings = 0;
    Base::Color defaultTextColor{202 / 255.0f, 4 / 255.0f, 3 / 255.0f, 1};
    Dodi::PanelSwitcher bubbles;
    Engine::Ref<Dodi::PopInPanel> lossesBubble;
    Engine::Ref<Dodi::Panel> ownBubble; // of an event
    Engine::Ref<Engine::SceneObject> root;
    Engine::Ref<Engine::Text> sentence;
    Engine::Ref<LossItem> lossTemplate;
};

} // namespace Puzzle::Match3
