#include "sdk/RegisterSdk.h"

#include "sdk/effects/DynamicObjectMovement.h"
#include "sdk/effects/TutorialStepOverlay.h"
#include "sdk/pools/ObjectPool.h"
#include "sdk/pools/ObjectPoolController.h"
#include "sdk/shapes/SmoothShapes.h"
#include "sdk/sound/SoundDecorator.h"
#include "sdk/sound/categories/SoundsManager.h"

namespace Modules::General {
namespace {

void RegisterPools(Engine::ComponentClasses& components) {
    components.Add<PoolableObject>();
    components.Add("Obsolete.ObjectPool", Engine::ClassOf<Obsolete::ObjectPool>());
    components.Add("Obsolete.PoolManager", Engine::ClassOf<Obsolete::PoolManager>());
}

/// The config of a sound stands beside its recording.
void RegisterSound(Engine::Content& content) {
    using namespace Sound;
    content.components.Add<AudioSourceWrapper, SoundDecorator>();
    content.components.Add<SoundsManager, SingleSoundObject, StreamingSoundObject, NativeSoundObject>();
    content.AddRecords<SoundConfig>("sounds");
    content.AddRecords<SoundConfigTemplate>("sounds");
    content.configs.Add<InterchangeableSoundConfigsHolder>();
}

void RegisterShapes(Engine::ComponentClasses& components) {
    using namespace Geometry;
    components.Add<SmoothPolygonMesh, SmoothPolygonRadialMesh, SmoothPolygonConjugateMesh>();
    components.Add<SmoothStrokeMesh, SmoothStrokeConjugateMesh>();
}

} // namespace

void RegisterSdk(Engine::Content& content) {
    RegisterPools(content.components);
    RegisterShapes(content.components);
    content.components.Add<TutorialStepOverlay, DynamicObjectMovement>();
    RegisterSound(content);
}

} // namespace Modules::General
