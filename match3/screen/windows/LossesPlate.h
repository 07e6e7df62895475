#pragma once

#include "engine/input/ReadingTime.h"
#include "engine/scene/Component.h"
#include "engine/scene/Ref.h"
#include "widgets/PanelSwitcher.h"

#include <span>

namespace Engine {
class Image;
class Text;
} // namespace Engine

namespace Puzzle::Match3 {

class IBrixMetaGame;
struct LevelLoss;

/// Icon and amount of something that the player would lose with the level.
class LossItem final : public Engine::Component {
public:
    Engine::Ref<Engine::Image> icon;
    Engine::Ref<Engine::Text> amount;
    void Describe(Base::Fields& f) override;
};

/// Bubble of an event about a loss: shows the prize that a victory would bring, and the pieces collected for it.
class LossPrizeBubble final : public Engine::Component {
public:
    /// `piecesTerm`: key of the name of the pieces, in the form that the sentence needs.
    void Show(const LevelLoss& loss, const std::string& piecesTerm, int pieces) const;
    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::Image> prize, prizePiece;
    Engine::Ref<Engine::SceneObject> prizeProgress;
    Engine::Ref<Engine::Text> prizeText, prizeCount, prizeAmount;
    std::string descriptionLocalizationKey; // "{0}" stands for the name of the pieces
};

/// Warns a player who is about to give up a level. The first warning lists what they would lose; the second one is the
/// bubble of an event, if one has more to say.
class LossesPlate final : public Engine::Component {
public:
    /// Hides the bubbles. Warnings that the player has seen are not repeated later.
    void Hide();
    /// Shows the next warning, unless the player can't have read the last one yet. Returns false if there is none,
    /// which means that the player may leave.
    bool Warn(const IBrixMetaGame& host);
    void Describe(Base::Fields& f) override;

private:
    void ListLosses(std::span<const LevelLoss> losses);
    /// Returns false if no loss has a bubble.
    bool ShowBubbleOfEvent(std::span<const LevelLoss> losses);
    void Show(Dodi::Panel& bubble);
    std::string NameOf(const LevelLoss& loss) const;

    int warningCount = 0;
    Engine::ReadingTime reading; // of the visible warning
    Base::Color defaultTextColor{202 / 255.0f, 4 / 255.0f, 3 / 255.0f, 1};
    Dodi::PanelSwitcher bubbles;
    Engine::Ref<Dodi::PopInPanel> lossesBubble;
    Engine::Ref<Dodi::Panel> eventBubble; // copy of an event's bubble
    Engine::Ref<Engine::SceneObject> root;
    Engine::Ref<Engine::Text> sentence;
    Engine::Ref<LossItem> lossTemplate;
};

} // namespace Puzzle::Match3
