#include "rooms/RegisterRooms.h"

#include "engine/content/Content.h"
#include "rooms/boxes/RoomObjectDraggable.h"
#include "rooms/config/RoomDownloaderData.h"
#include "rooms/config/RoomsData.h"
#include "rooms/finaleffect/RoomObjectsFinalEffect.h"
#include "rooms/locations/LocationsScreen.h"
#include "rooms/locations/RoomImageRenderer.h"
#include "rooms/objects/ClickReactions.h"
#include "rooms/objects/LinearAnimator.h"
#include "rooms/objects/QuonVisualComponent.h"
#include "rooms/objects/RoomEffects.h"
#include "rooms/objects/SoundModule.h"
#include "rooms/room/Masks.h"
#include "rooms/room/RoomManager.h"
#include "rooms/room/RoomObjectCurtains.h"
#include "rooms/room/RoomObjectDependence.h"
#include "rooms/room/TimelapseController.h"
#include "rooms/weather/Weather.h"

namespace Dodi {

void RegisterRooms(Engine::Content& content) {
    content.configs.Add<RoomsData>();
    content.configs.Add<RoomDownloaderData>();
    content.configs.Add<RoomRewards>();
    content.configs.Add<RoomSoundSettings>();
    content.configs.Add<RoomsFeaturesRemoteConfig>();
    content.configs.Add<ShakeProfile>();
    content.configs.Add<RoomObjectsFinalEffectConfig>();

    auto& components = content.components;
    components.Add<RoomManager, Room, RoomObjectSlot, RoomObject, RoomObjectDependence, TimelapseController>();
    components.Add<RoomMask, MaskManager>();
    components.Add<RoomObjectCurtains, CurtainsCharactersAnimator>();
    components.Add<RoomObjectDraggable, RoomObjectDragSlot, RoomObjectPivot>();
    components.Add<LocationsScreen, LocationItem, RoomImageRenderer>();
    content.standIns.Add<LocationsScreen>("Frames/LocationsScreen");
    components.Add<RoomObjectsFinalScreenEffect>();
    content.standIns.Add<RoomObjectsFinalScreenEffect>("Frames/RoomObjectsFinalEffect");
    components.Add<AnimationModule, SkeletonAnimationCustomLoop, SoundModule>();
    components.Add<CompositeVisualComponent, AnimatedVisualComponent, QuonVisualComponent>();
    components.Add<RoomEffect, RoomObjectEffect, RoomObjectEffectFireplace, RoomObjectVibroEffect, RoomObjectAnimation,
                   RoomObjectSlotEffect>();
    components.Add<LinearAnimator>();
    components.Add<WeatherController, CloudController, EnablingListener, LightController>();
    components.Add<RoomObjectClickableComponent, ClickReactionHaptic, ClickReactionMove, ClickReactionScale>();
}

} // namespace Dodi
