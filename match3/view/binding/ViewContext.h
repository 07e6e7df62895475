#pragma once

#include "base/TypeKey.h"
#include "engine/scene/Component.h"
#include "puzzle/locks/LockStack.h"
#include "puzzle/values/Time.h"

#include <memory>
#include <stdexcept>
#include <string>
#include <unordered_map>
#include <vector>

namespace Engine {
class Canvas;
class RectTransform;
} // namespace Engine

namespace Puzzle {
class Board;
class ICommand;
class LevelData;
} // namespace Puzzle

namespace Puzzle::Match3 {

class DefaultAnimations;
class EffectAwaiter;
class IViewFactory;
class Inaction;
class ObjectPool;
class TilemapController;

/// Runs the game of a level, and receives the player's commands.
class IGameController {
public:
    virtual ~IGameController() = default;
    virtual void Tick(DeltaTime dTime) = 0;
    virtual void Action(std::shared_ptr<const ICommand> command) = 0;
    /// Called when a level that was won has ended. The game stands still from then on.
    virtual void Stop() {}
    /// True while a recording is played, so there is no player to ask anything.
    virtual bool IsReplay() const { return false; }
};

/// Base of settings that views look up by their type; see ViewContext::GetItem().
class IViewContextItem {
public:
    virtual ~IViewContextItem() = default;
};

/// What all views of a level share: services of the level, and settings of the template.
class ViewContext : public Engine::Component {
public:
    bool ShowCellLock = false;
    /// Chips play the clip "force_destroy" instead of "damage" if the hit has a SkipChipAnimationDamageCustomData, such
    /// as one by a rocket or a seeker.
    bool IsEnabledCustomChipAnimation = false;
    /// Icons in panels and windows come from the level's bundle of icons (IconFactory). Otherwise they are the pictures
    /// of the pieces (ObjectIconFactory).
    bool HasPatternIcons = false;
    /// CellObjectScale is the size of all pieces. If several explosions shake a piece, each further shake is weakened
    /// by ShakeWeightFactor.
    float CellObjectScale = 1, ShakeWeightFactor = 0.5f;
    float EmitterOffset = -5, BackgroundOffset = -6; // depths of spawners and of the board's background
    /// Distance in depth between neighbouring cells, so that they are drawn in a fixed order.
    float CellOffset = 0.01f;
    /// Chips and tiles glow when no more than this many moves are left.
    int HighlightUserActionCount = 5;
    /// Trail of pieces that fly to their cell from another point of the board. May be empty.
    Engine::Ref<Engine::SceneObject> MoveSpawnVfx;
    /// Shown for ShaderBuilderTimeout each time the levels are opened, so that shaders of effects are compiled before
    /// they are needed. May be empty.
    Engine::Ref<Engine::SceneObject> ShaderBuilder;
    float ShaderBuilderTimeout = 0.5f; // seconds
    /// Steps of the game: each is longer than MinCoreDeltaTimeMs and at most MaxCoreDeltaTimeMs. A frame has at most
    /// MaxLogicFramesPerEngineFrame steps.
    int MinCoreDeltaTimeMs = 5, MaxCoreDeltaTimeMs = 30, MaxLogicFramesPerEngineFrame = 2;

    /// Canvas of the level's UI, and the panels on it between which the board is placed. Empty until the UI has been
    /// created.
    Engine::Ref<Engine::Canvas> UiRootCanvas;
    Engine::Ref<Engine::RectTransform> GoalsPanel, BoostersPanel;
    /// Raised when the board's position or size on the screen has changed.
    Base::Signal<> BoardPlaced;

    /// Views lock this while an animation must not be disturbed by touches on the board.
    LockStack InputLock;

    /// Animations of pieces that have none of their own.
    std::shared_ptr<DefaultAnimations> Animations;

    ViewContext();

    /// Must be called before each level. Forgets the services of the previous level.
    void Init(bool isEditor, IGameController& gameController, IViewFactory& factory, ObjectPool& objectPool,
              std::shared_ptr<const LevelData> currentLevel);

    bool IsEditor() const { return isEditor; }
    IGameController& GameController() const { return *gameController; }
    IViewFactory& Factory() const { return *factory; }
    Match3::ObjectPool& ObjectPool() const { return *objectPool; }
    EffectAwaiter& FXDestroyAwaiter() const;
    Match3::Inaction& Inaction() const;
    const std::shared_ptr<const LevelData>& CurrentLevel() const { return currentLevel; }

    /// Backgrounds below ordinary cells and below the cells of a bank. Set by the board's view.
    TilemapController& CommonTilemapController() const { return *commonTilemap; }
    TilemapController& BankTilemapController() const { return *bankTilemap; }
    void SetBackgroundTilemapController(TilemapController& common, TilemapController& bank) {
        commonTilemap = &common;
        bankTilemap = &bank;
    }

    /// Does nothing if the item has been added already.
    void AddData(IViewContextItem& item);
    /// Returns the first item that is a T. Throws if there is none.
    template <class T>
    T& GetItem() const {
        for (IViewContextItem* item : data)
            if (T* found = dynamic_cast<T*>(item)) return *found;
        throw std::logic_error("View Context Data with type: " + std::string(Base::TypeKey::Of<T>().Name()) +
                               " not found!");
    }

    /// Adds a service of the level. GetCustomObject() finds it by exactly this type, not by a base class.
    template <class T>
    void AddCustomObject(T& object) {
        customObjects[Base::TypeKey::Of<T>()] = &object;
    }
    /// Returns null if the level has no such service.
    template <class T>
    T* GetCustomObject() const {
        const auto found = customObjects.find(Base::TypeKey::Of<T>());
        return found == customObjects.end() ? nullptr : static_cast<T*>(found->second);
    }

    /// Plays the sounds and the vibration that the FeedbackTable has for this moment, such as "SwapFail".
    void Play(std::string_view moment) const;

    void Describe(Base::Fields& f) override;

private:
    bool isEditor = false;
    IGameController* gameController = nullptr;
    IViewFactory* factory = nullptr;
    Match3::ObjectPool* objectPool = nullptr;
    std::shared_ptr<const LevelData> currentLevel;
    TilemapController *commonTilemap = nullptr, *bankTilemap = nullptr;
    std::unordered_map<Base::TypeKey, void*> customObjects;
    std::vector<IViewContextItem*> data;
};

/// Returns a depth in front of the spawners, by as much as the cells of `range` rows take up.
float EmitterAboveOffset(const ViewContext& context, const Board& board, int range);

} // namespace Puzzle::Match3
