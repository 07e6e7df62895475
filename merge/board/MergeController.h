#pragma once

#include "merge/board/BoardMover.h"
#include "merge/board/BoardView.h"
#include "merge/rules/Bank.h"
#include "merge/rules/Tutorials.h"

#include <stdexcept>

namespace Engine {
class Image;
}
namespace Puzzle::Match3 {
class IFeedback;
}

namespace MergeGame {

/// What the host provides for a merge game.
struct MergeServices {
    IMergeHost& Host;
    IPurchaser& Purchaser;
    Puzzle::Match3::IFeedback* Feedback = nullptr; // null: no sounds
    FeatureBankConfig Bank;
    std::string Background = "levels/Garden"; // address of a sprite
    MergeSkinType Skin = MergeSkinType::Default;
    /// Config of the event. Without it, the controller's present one is used.
    std::shared_ptr<MainConfig> Config;
    std::optional<OutOfEnergyOfferConfig> EnergyOffer;
    BoardMemory* Memory = nullptr; // null: nothing is remembered between games
};

/// Saved state with which a merge game starts. The host keeps it, and gets the present one from
/// MergeController::GetState().
struct StartGameData {
    MergeSaveData State;
    StackData Stack;
    std::optional<QuestsData> Quests; // none: starts from the beginning
    std::optional<BankData> Bank;
    EnergyData Energy;
    EnergyOutOfferData EnergyOffer;
};

/// Part of the screen, at its top or bottom, that is covered by the window around the board.
struct RatioInfo {
    /// Height as a fraction of the screen. With ConsiderSafeArea, the height of the notch or system bar on this side is
    /// added, and at the bottom, OffsetInRatio is a fraction of the safe area.
    float OffsetInRatio = 0;
    bool ConsiderSafeArea = true;

    void Describe(Base::Fields& f) { FIELDS(f, OffsetInRatio, ConsiderSafeArea); }
};

struct ScreenRatioInfo {
    RatioInfo UpperOffsetInfo{0.269f}, LowerOffsetInfo{0.085f, false};

    void Describe(Base::Fields& f) { FIELDS(f, UpperOffsetInfo, LowerOffsetInfo); }
};

/// Runs a merge game on the screen: the host starts it, shows and hides it, asks for its state and ends it.
class MergeController final : public Engine::Component {
public:
    /// Returns false and logs an error if the config has no quests or no bank, or if the data has no valid board.
    bool StartGame(const MergeServices& services, StartGameData data);
    /// Lets the board and the window around it appear. Until that is over, the game stands still and can't be touched.
    void Appear();
    /// True when the board has appeared and can be played.
    bool IsPlayable() const { return game && stage == Stage::Ready; }
    /// Shows or hides the board. While it is hidden, the game stands still. Hiding releases everything that is
    /// reserved.
    void SetBoardActive(bool active);
    /// Called by the window: whether it has made room for a notch at the top, and for a system bar at the bottom.
    void FitWindow(bool usesSafeAreaUp, bool usesSafeAreaDown) { windowFit = {usesSafeAreaUp, usesSafeAreaDown}; }
    /// False if the host has provided no sounds.
    bool HasSounds() const { return feedback != nullptr; }
    /// Plays a sound from the table of the board, for something that happens in the window around it.
    void PlaySound(std::string_view moment) const;
    /// Releases all reserved currencies and items at once, without waiting for their animations.
    void ReleaseReserved();
    /// Ends the game. What GetState() has not returned before is lost.
    void ForceDeinitialize();

    bool GameStarted() const { return game != nullptr; }
    /// Returns the state with which the next game can start.
    StartGameData GetState() const;

    /// Raised when something has changed that should be saved.
    Base::Signal<> Saving;
    Base::Signal<> Appearing;

    // These throw an exception while no game runs.
    BoardLogic& Board() const { return Running().board; }
    MergeControlLogic& Control() const { return Running().control; }
    TutorialHighlightLogic& Hints() const { return Running().hints; }
    const PigsBubbleLogic& Pigs() const { return Running().pigs; }
    StackLogic& Stack() const { return Running().stack; }
    QuestsManager& Quests() const { return Running().quests; }
    BankController& Bank() const { return Running().bank; }
    EnergyShop& Energy() const { return Running().energy; }
    EnergyOutOfferLogic& EnergyOffer() const { return Running().energyOffer; }
    SpecialOfferLogic& SpecialOffer() const { return Running().specialOffer; }
    TutorialManager& Tutorials() const { return Running().tutorials; }
    IPurchaser& Purchaser() const { return Running().purchaser; }
    BoardView& View() const { return *view; }
    Engine::Camera& Camera() const { return *camera; }

    void Describe(Base::Fields& f) override;

protected:
    void Update() override;
    void Destroyed() override { ForceDeinitialize(); }

private:
    struct Game {
        Game(const MainConfig& config, const MergeServices& services, const StartGameData& data);
        IPurchaser& purchaser;
        BoardLogic board;
        MergeControlLogic control{board};
        TutorialHighlightLogic hints{board, control};
        PigsBubbleLogic pigs{board, control};
        StackLogic stack;
        QuestsManager quests;
        BankController bank;
        EnergyShop energy;
        EnergyOutOfferLogic energyOffer;
        SpecialOfferLogic specialOffer;
        TutorialManager tutorials;
        Base::Connections connections, sounds;
    };
    Game& Running() const {
        if (!game) throw std::logic_error("No merge game is running");
        return *game;
    }

    void ShowBackground(const std::string& sprite);
    /// Lets the board fill the room that the window leaves.
    void SetUpCameraForLevel();

    std::shared_ptr<MainConfig> mainConfig;
    Engine::Ref<BoardView> view;
    Engine::Ref<BoardMover> mover;
    Engine::Ref<Engine::Camera> camera;
    Engine::Ref<Engine::Camera> handCamera; // draws the dragged item over the window around the board
    /// Background of the board: that of the template, or a picture from the host.
    Engine::Ref<Engine::SceneObject> background, defaultBackgroundRoot, customSpriteBackgroundRoot;
    Engine::Ref<Engine::Image> customSpriteImage;
    ScreenRatioInfo SafeAreaScreenRatioInfo, NoSafeAreaScreenRatioInfo;
    Base::Vector2 BordersOffsetInUnits{1, 1};
    std::optional<std::pair<bool, bool>> windowFit; // none: unknown yet
    enum class Stage : std::uint8_t { Waiting, Entering, Ready };
    Stage stage = Stage::Waiting;
    Puzzle::Match3::IFeedback* feedback = nullptr;
    std::unique_ptr<Game> game;
};

void RegisterMerge(Engine::Content& content);

} // namespace MergeGame
