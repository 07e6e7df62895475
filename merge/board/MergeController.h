#pragma once

#include "merge/board/BoardMover.h"
#include "merge/board/BoardView.h"
#include "merge/rules/Bank.h"
#include "merge/rules/Tutorials.h"

namespace Engine {
class Image;
}
namespace Puzzle::Match3 {
class IFeedback;
}

namespace MergeGame {

/// What the host lends to a merge game.
struct MergeServices {
    IMergeHost& Host;
    IPurchaser& Purchaser;
    Puzzle::Match3::IFeedback* Feedback = nullptr; // none: it is silent
    FeatureBankConfig Bank;
    std::string Background = "levels/Garden"; // a sprite; the events of the host have their own
    MergeSkinType Skin = MergeSkinType::Default;
    /// The event's own; without them there are those that all can have.
    std::shared_ptr<MainConfig> Config;
    std::optional<OutOfEnergyOfferConfig> EnergyOffer;
    BoardMemory* Memory = nullptr; // none: each game begins with its own
};

/// What a merge game begins with. The host keeps it, and takes it back from the controller when it saves.
struct StartGameData {
    MergeSaveData State;
    StackData Stack;
    std::optional<QuestsData> Quests; // none: everything begins
    std::optional<BankData> Bank;
    EnergyData Energy;
    EnergyOutOfferData EnergyOffer;
};

/// The part of the screen at one of its ends that belongs to the window around the board.
struct RatioInfo {
    /// In shares of the height: above of the screen's, below of what a notch leaves of it. Where it counts, what the
    /// notch covers comes on top.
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
    /// False, with a complaint, when the data has no board that can be played.
    bool StartGame(const MergeServices& services, StartGameData data);
    /// The board comes in, with what is around it. Until it is there nothing happens on it, and nobody can touch it.
    void Appear();
    bool IsThere() const { return game && stage == Stage::There; }
    void SetBoardActive(bool active);
    /// Whether the window around the board has made room for a notch at the top, and for a bar of the system below.
    void FitWindow(bool usesSafeAreaUp, bool usesSafeAreaDown) { windowFit = {usesSafeAreaUp, usesSafeAreaDown}; }
    /// Else the host has lent none, and all of it is silent.
    bool HasSounds() const { return feedback != nullptr; }
    /// One of those of the board, for something that happens around it.
    void PlaySound(std::string_view moment) const;
    /// What still flies to its place on the screen is there now.
    void ReleaseReserved();
    void ForceDeinitialize();

    bool GameStarted() const { return game != nullptr; }
    /// What the next game begins with.
    StartGameData GetState() const;

    /// Something has changed that must not be lost.
    Base::Signal<> Saving;
    Base::Signal<> Appearing;

    // Only while a game runs.
    BoardLogic& Board() const { return game->board; }
    MergeControlLogic& Control() const { return game->control; }
    TutorialHighlightLogic& Hints() const { return game->hints; }
    const PigsBubbleLogic& Pigs() const { return game->pigs; }
    StackLogic& Stack() const { return game->stack; }
    QuestsManager& Quests() const { return game->quests; }
    BankController& Bank() const { return game->bank; }
    EnergyShop& Energy() const { return game->energy; }
    EnergyOutOfferLogic& EnergyOffer() const { return game->energyOffer; }
    SpecialOfferLogic& SpecialOffer() const { return game->specialOffer; }
    TutorialManager& Tutorials() const { return game->tutorials; }
    IPurchaser& Purchaser() const { return game->purchaser; }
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

    void ShowBackground(const std::string& sprite);
    /// Shows the whole board between the bands, as large as there is room.
    void SetUpCameraForLevel();

    std::shared_ptr<MainConfig> mainConfig;
    Engine::Ref<BoardView> view;
    Engine::Ref<BoardMover> mover;
    Engine::Ref<Engine::Camera> camera;
    /// What lies behind the board: the designer's own, or a picture of the host.
    Engine::Ref<Engine::SceneObject> background, defaultBackgroundRoot, customSpriteBackgroundRoot;
    Engine::Ref<Engine::Image> customSpriteImage;
    ScreenRatioInfo SafeAreaScreenRatioInfo, NoSafeAreaScreenRatioInfo;
    Base::Vector2 BordersOffsetInUnits{1, 1};
    std::optional<std::pair<bool, bool>> windowFit; // none: nobody has said
    enum class Stage : std::uint8_t { Waiting, Coming, There };
    Stage stage = Stage::Waiting;
    Puzzle::Match3::IFeedback* feedback = nullptr;
    std::unique_ptr<Game> game;
};

void RegisterMerge(Engine::Content& content);

} // namespace MergeGame
