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

/// Moves the game of a level on, and takes what the player does.
class IGameController {
public:
    virtual ~IGameController() = default;
    virtual void Tick(DeltaTime dTime) = 0;
    virtual void Action(std::shared_ptr<const ICommand> command) = 0;
    /// The level has been won, and the game is over.
    virtual void Stop() {}
    /// A recording is shown: there is no player to ask.
    virtual bool IsReplay() const { return false; }
};

/// Settings that all views find by their type.
class IViewContextItem {
public:
    virtual ~IViewContextItem() = default;
};

/// What all views of a level share: its services, and the designer's settings.
class ViewContext : public Engine::Component {
public:
    bool ShowCellLock = false;
    /// Chips that a special piece destroys have an animation of their own for that.
    bool IsEnabledCustomChipAnimation = false;
    /// Panels and windows take the icons that are named after what pieces are; else they show the pieces themselves.
    bool HasPatternIcons = false;
    float CellObjectScale = 1, ShakeWeightFactor = 0.5f;
    float EmitterOffset = -5, BackgroundOffset = -6;
    /// How much farther away each cell of a row and each row stands.
    float CellOffset = 0.01f;
    /// Candies and tiles shine when no more moves than this are left.
    int HighlightUserActionCount = 5;
    /// Comes along with a piece that flies to its cell from another one.
    Engine::Ref<Engine::SceneObject> MoveSpawnVfx;
    /// Shown for a moment before the first level, so that the shaders of what only comes up in the middle of one are
    /// there by then. May be empty.
    Engine::Ref<Engine::SceneObject> ShaderBuilder;
    float ShaderBuilderTimeout = 0.5f; // in seconds
    /// A step of the game is longer than the one and at most as long as the other, in milliseconds.
    int MinCoreDeltaTimeMs = 5, MaxCoreDeltaTimeMs = 30, MaxLogicFramesPerEngineFrame = 2;

    /// What the board makes room for on the screen, once it is there: the canvas of the screen's UI, and on it the
    /// panels above and below the board.
    Engine::Ref<Engine::Canvas> UiRootCanvas;
    Engine::Ref<Engine::RectTransform> GoalsPanel, BoostersPanel;
    /// The board has come to another place of the screen, or has another size there.
    Base::Signal<> BoardPlaced;

    /// What is shown can keep the player from touching the board.
    LockStack InputLock;

    /// How pieces move that have no way of their own.
    std::shared_ptr<DefaultAnimations> Animations;

    ViewContext();

    /// For the level that is about to be shown. The services of the one before are forgotten.
    void Init(bool isEditor, IGameController& gameController, IViewFactory& factory, ObjectPool& objectPool,
              std::shared_ptr<const LevelData> currentLevel);

    bool IsEditor() const { return isEditor; }
    IGameController& GameController() const { return *gameController; }
    IViewFactory& Factory() const { return *factory; }
    Match3::ObjectPool& ObjectPool() const { return *objectPool; }
    EffectAwaiter& FXDestroyAwaiter() const;
    Match3::Inaction& Inaction() const;
    const std::shared_ptr<const LevelData>& CurrentLevel() const { return currentLevel; }

    /// The surfaces below ordinary cells and below those of the bank; the board brings them.
    TilemapController& CommonTilemapController() const { return *commonTilemap; }
    TilemapController& BankTilemapController() const { return *bankTilemap; }
    void SetBackgroundTilemapController(TilemapController& common, TilemapController& bank) {
        commonTilemap = &common;
        bankTilemap = &bank;
    }

    /// An item that is there already is not added again.
    void AddData(IViewContextItem& item);
    /// The first one that is a T. Throws when there is none.
    template <class T>
    T& GetItem() const {
        for (IViewContextItem* item : data)
            if (T* found = dynamic_cast<T*>(item)) return *found;
        throw std::logic_error("View Context Data with type: " + std::string(Base::TypeKey::Of<T>().Name()) +
                               " not found!");
    }

    /// A service of the session, found by exactly this type.
    template <class T>
    void AddCustomObject(T& object) {
        customObjects[Base::TypeKey::Of<T>()] = &object;
    }
    /// Null when the level has no such service.
    template <class T>
    T* GetCustomObject() const {
        const auto found = customObjects.find(Base::TypeKey::Of<T>());
        return found == customObjects.end() ? nullptr : static_cast<T*>(found->second);
    }

    /// What the player hears and feels at this moment.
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

/// Where something stands that is so many cells above the emitters.
float EmitterAboveOffset(const ViewContext& context, const Board& board, int range);

} // namespace Puzzle::Match3
