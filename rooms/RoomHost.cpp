#include "rooms/RoomHost.h"

#include "rooms/objects/QuonVisualComponent.h"

namespace Dodi {

void RoomHost::GetSlotResources(const std::string&, int, const std::string&, const OnCraftResults& onLoaded) {
    onLoaded({}, {});
}

} // namespace Dodi
