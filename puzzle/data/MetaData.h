#pragma once

#include "base/OrderedMap.h"
#include "serializer/Serializer.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace Puzzle {

/// One piece of information about a level, for lists and searches.
class IMetaDataItem : public OrderedSerializer::IVersionedData {};

template <class Self, class T>
class GenericMetaDataItem : public OrderedSerializer::DataClass<Self, IMetaDataItem> {
public:
    T Value{};

    GenericMetaDataItem() = default;
    explicit GenericMetaDataItem(T value) : Value(std::move(value)) {}

    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Value); }
};

class MetaDataIntItem final : public GenericMetaDataItem<MetaDataIntItem, std::int32_t> {
public:
    static constexpr std::string_view Guid = "D994D56C-06F9-4F03-9C29-E016685FC43F";
    using GenericMetaDataItem::GenericMetaDataItem;
};

class MetaDataStringListItem final : public GenericMetaDataItem<MetaDataStringListItem, std::vector<std::string>> {
public:
    static constexpr std::string_view Guid = "95DBACD9-2FF7-4345-9C27-98DE82F38DE5";
    using GenericMetaDataItem::GenericMetaDataItem;
};

/// Information about a level for lists and searches, by name. The level editor stores the kinds of objects of a level
/// under "FeaturesList".
class MetaData final : public OrderedSerializer::DataClass<MetaData> {
public:
    static constexpr std::string_view Guid = "D927A44B-FF34-4249-B405-9948871EC07F";

    /// The order of the entries is stored, too.
    Base::OrderedMap<std::string, std::shared_ptr<IMetaDataItem>> Data;

    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

} // namespace Puzzle
