#pragma once

#include "engine/drawing/Material.h"
#include "engine/drawing/Renderer.h"
#include "engine/motion/Tween.h"
#include "engine/scene/SceneObject.h"

namespace QuonMinigames {

/// Part of a crafted object that is different in three situations: while the object is made (main), in its pictures
/// (secondary), and in the finale.
class MultistateItemBase : public Engine::Component {
public:
    virtual void SwitchToMain() = 0;
    virtual void SwitchToSecondary() = 0; // for the pictures
    virtual void SwitchToFinalScene() = 0;

    // For all active parts below an object.
    static void SwitchToMain(const Engine::SceneObject& root) { Switch(root, &MultistateItemBase::SwitchToMain); }
    static void SwitchToSecondary(const Engine::SceneObject& root) {
        Switch(root, &MultistateItemBase::SwitchToSecondary);
    }
    static void SwitchToFinalScene(const Engine::SceneObject& root) {
        Switch(root, &MultistateItemBase::SwitchToFinalScene);
    }

private:
    static void Switch(const Engine::SceneObject& root, void (MultistateItemBase::*switchItem)()) {
        for (auto* item : root.GetAllBelow<MultistateItemBase>()) (item->*switchItem)();
    }
};

/// Part with another material in each situation.
class MultistateItemMaterial final : public MultistateItemBase {
public:
    std::shared_ptr<Engine::Material> mainMaterial, secondaryMaterial, finalSceneMaterial; // null = no change

    void SwitchToMain() override { SetMaterial(mainMaterial); }
    void SwitchToSecondary() override { SetMaterial(secondaryMaterial); }
    void SwitchToFinalScene() override { SetMaterial(finalSceneMaterial); }
    void Describe(Base::Fields& f) override { FIELDS(f, mainMaterial, secondaryMaterial, finalSceneMaterial); }

private:
    void SetMaterial(const std::shared_ptr<Engine::Material>& material) const {
        if (auto* body = Object().Get<Engine::Renderer>(); body && material) body->SetMaterial(material);
    }
};

/// Part with another position in each situation. In the finale it moves there after a moment.
class MultistateItemTransform final : public MultistateItemBase {
public:
    Base::Vector3 mainPosition, secondaryPosition, finalScenePosition;

    void SwitchToMain() override { MoveTo(mainPosition); }
    void SwitchToSecondary() override { MoveTo(secondaryPosition); }
    void SwitchToFinalScene() override;
    void Describe(Base::Fields& f) override { FIELDS(f, mainPosition, secondaryPosition, finalScenePosition); }

private:
    void MoveTo(Base::Vector3 position) {
        movement.Kill();
        Object().SetLocalPosition(position);
    }
    Engine::Tween movement;
};

} // namespace QuonMinigames
