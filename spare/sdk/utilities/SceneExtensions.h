#pragma once

#include "engine/drawing/Material.h"
#include "engine/drawing/Renderer.h"
#include "engine/scene/Scenes.h"
#include "spare/sdk/utilities/ValueExtensions.h"

#include <optional>

namespace Engine {
class Painter;
class Texture;
} // namespace Engine

/// Longer errands in the scene. The short ones a SceneObject does itself.
namespace Modules::General::HelperClasses {

class SceneObjectExtension {
public:
    /// Of the nearest live object above this one that has it.
    template <class T>
    static T* GetComponentOnlyInParent(const Engine::SceneObject& go) {
        for (const auto* object = go.Parent(); object; object = object->Parent())
            if (T* const found = object->IsLive() ? object->Get<T>() : nullptr) return found;
        return nullptr;
    }
    /// Of all that is drawn on and below it. Without an order each keeps its own.
    static void SetSortingLayerRecursively(Engine::SceneObject& go, Engine::SortingLayer newLayer,
                                           std::optional<int> newOrder = {});
    /// Draws the bodies of a tree as if it stood there, whether it is live or not. It has to stay until the picture is
    /// done.
    static void Render(const Engine::SceneObject& go, Engine::Painter& painter, Base::Vector3 position,
                       Base::Quaternion rotation, Base::Vector3 scale = Base::Vector3::One);
};

class EngineClassesExtension {
public:
    /// The first one in a scene; live ones before others.
    template <class T>
    static T* GetRootComponent(const Engine::Scene& scene) {
        for (const auto inactive : {Engine::Inactive::LeaveOut, Engine::Inactive::Too})
            for (auto& root : scene.Roots())
                if (T* const found = root->template GetBelow<T>(inactive)) return found;
        return nullptr;
    }
    /// Nothing for what has no rectangle.
    static void FillParent(Engine::SceneObject& object);
    static void LocalReset(Engine::SceneObject& object, float z = 0);
    static void GlobalReset(Engine::SceneObject& object, float z = 0);
    /// As large in the world, whatever stands above it.
    static void SetGlobalScale(Engine::SceneObject& object, Base::Vector3 scale);
};

class TransformExtension {
public:
    using Object = Engine::SceneObject;
    using Vector = VectorExtension;

    static void SetLocalPositionX(Object& t, float x) { t.SetLocalPosition(Vector::SetX(t.LocalPosition(), x)); }
    static void SetLocalPositionY(Object& t, float y) { t.SetLocalPosition(Vector::SetY(t.LocalPosition(), y)); }
    static void SetLocalPositionZ(Object& t, float z) { t.SetLocalPosition(Vector::SetZ(t.LocalPosition(), z)); }
    static void SetGlobalPositionX(Object& t, float x) { t.SetPosition(Vector::SetX(t.Position(), x)); }
    static void SetGlobalPositionY(Object& t, float y) { t.SetPosition(Vector::SetY(t.Position(), y)); }
    static void SetGlobalPositionZ(Object& t, float z) { t.SetPosition(Vector::SetZ(t.Position(), z)); }
    /// "/Canvas/Panel"; empty for none.
    static std::string FullTransformName(const Object* t) {
        return t ? FullTransformName(t->Parent()) + "/" + t->Name() : "";
    }
};

/// The light that was painted into a surface beforehand: as "_Lightmap", or in shaders without that as "_AO".
class MaterialExtension {
public:
    static bool IsAOMaterial(const Engine::Material& mat);
    static std::shared_ptr<Engine::Texture> GetLightmapTexture(const Engine::Material& mat);
    static void SetLightmapTexture(Engine::Material& mat, std::shared_ptr<Engine::Texture> texture);
};

} // namespace Modules::General::HelperClasses
