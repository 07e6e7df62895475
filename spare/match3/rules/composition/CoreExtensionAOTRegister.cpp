/*
 * Names to the guard the value types that levels use: positions, offsets, vectors, colours and
 * texts as data, and the pair of a text key and a shared metadata item.
 */
#include "spare/match3/rules/composition/CoreExtensionAOTRegister.h"

#include "match3/rules/elements/Color.h"
#include "puzzle/data/MetaData.h"
#include "puzzle/geometry/CellPosition.h"
#include "puzzle/values/FixedVector2.h"
#include "spare/serializer/AOTGuard.h"

namespace Puzzle::Match3 {

void RegisterTypes(OrderedSerializer::AOTGuard& guard) {
    guard.RegisterDataStruct<FixedVector2>();
    guard.RegisterDataStruct<CellOffset>();
    guard.RegisterDataStruct<CellPosition>();
    guard.RegisterDataStruct<Color>();
    guard.RegisterDataStruct<std::string>();
    guard.RegisterKeyValuePair<std::string, std::shared_ptr<IMetaDataItem>>();
}

} // namespace Puzzle::Match3
