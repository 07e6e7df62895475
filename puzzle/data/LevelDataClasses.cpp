/*
 * Lists the concrete classes behind a level's pointers, including both metadata items, which
 * MetaData holds only as IMetaDataItem pointers.
 */
#include "puzzle/data/LevelDataClasses.h"

#include "puzzle/data/CellObjectGroupData.h"
#include "puzzle/data/LevelData.h"
#include "serializer/DataClasses.h"

namespace Puzzle {

void AddLevelDataClasses(OrderedSerializer::DataClasses& classes) {
    classes.Add<LevelData, GameData, BoardData, CellData, BorderData, CellObjectGroupData, MetaData, MetaDataIntItem,
                MetaDataStringListItem>();
}

} // namespace Puzzle
