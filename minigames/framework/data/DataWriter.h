#pragma once

#include "base/DateTime.h"
#include "base/Math.h"

#include <array>
#include <concepts>
#include <initializer_list>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

// Compact binary format for data from which a craft is built again. It contains neither names nor types: data are read
// in the order in which they were written.
namespace QuonMinigames::DataWorking {

class DataReader;
class DataWriter;

/// Interface of objects that can write and read themselves.
class IDataObject {
public:
    virtual ~IDataObject() = default;
    virtual void Read(DataReader& dataReader) = 0;
    virtual void Write(DataWriter& dataWriter) const = 0;
};

template <class T>
concept DataNumber = std::same_as<T, std::int32_t> || std::same_as<T, std::uint32_t> || std::same_as<T, std::int16_t> ||
    std::same_as<T, std::uint16_t> || std::same_as<T, float>;

/// List that may be missing. This is not the same as an empty one.
template <class T>
using DataList = std::optional<std::vector<T>>;
using DataString = std::optional<std::string>;

class DataWriter {
public:
    explicit DataWriter(std::size_t capacity = 0) { data.reserve(capacity); }

    void AddBytes(std::span<const std::uint8_t> bytes) { data.insert(data.end(), bytes.begin(), bytes.end()); }
    void Add(bool value) { data.push_back(value); }
    template <DataNumber T>
    void Add(T value) {
        AddBytes({reinterpret_cast<const std::uint8_t*>(&value), sizeof value});
    }
    template <std::size_t Axes>
    void Add(const std::array<std::int32_t, Axes>& wholeNumbers) {
        for (const std::int32_t number : wholeNumbers) Add(number);
    }
    void Add(Base::Vector2 v) { AddAll({v.x, v.y}); }
    void Add(Base::Vector3 v) { AddAll({v.x, v.y, v.z}); }
    void Add(Base::Vector4 v) { AddAll({v.x, v.y, v.z, v.w}); }
    void Add(Base::Quaternion v) { AddAll({v.x, v.y, v.z, v.w}); }
    /// Writes one byte per character. Throws if a character is not among the first 256 of Unicode.
    void Add(const DataString& text);
    void Add(const char* text) { Add(DataString(text)); }
    /// Writes date and time, without fractions of a second.
    void Add(const Base::DateTime& time);
    void AddDate(int day, int month, int year);
    void AddTime(int hours, int minutes, int seconds);
    void Add(const IDataObject& record) { record.Write(*this); }
    /// Writes the data of another writer with their length.
    void Add(const DataWriter& other);

    /// Writes the values without their number.
    template <class T>
    void AddAll(std::initializer_list<T> values) {
        for (const T& value : values) Add(value);
    }
    /// Writes the number of values, then the values.
    template <class T>
    void AddList(const DataList<T>& list) {
        Add(list ? static_cast<std::int32_t>(list->size()) : -1);
        if (!list) return;
        if constexpr (std::same_as<T, std::uint8_t>)
            AddBytes(*list);
        else
            for (const T& value : *list) Add(value);
    }

    std::vector<std::uint8_t> AsBytesArray() const { return data; }
    std::string ConvertToHexString() const;

private:
    std::vector<std::uint8_t> data;
};

/// Reads what a DataWriter has written. All functions throw std::out_of_range if the data end too soon.
class DataReader {
public:
    explicit DataReader(std::vector<std::uint8_t> bytes = {}) : data(std::move(bytes)) {}
    /// Takes upper-case hexadecimal digits, two for each byte. Ignores a single last one. Throws if there is anything
    /// else.
    explicit DataReader(std::string_view hex);

    const std::vector<std::uint8_t>& RawData() const { return data; }
    void ResetReadIndex() { readIndex = 0; }

    std::vector<std::uint8_t> ReadBytes(int count);
    std::uint8_t ReadByte() { return ReadBytes(1)[0]; }
    bool ReadBool() { return ReadByte() == 1; }
    template <DataNumber T>
    T Read() {
        const T value = Overhear<T>();
        readIndex += sizeof(T);
        return value;
    }
    std::int32_t ReadInt() { return Read<std::int32_t>(); }
    std::uint32_t ReadUInt() { return Read<std::uint32_t>(); }
    std::int16_t ReadInt16() { return Read<std::int16_t>(); }
    std::uint16_t ReadUInt16() { return Read<std::uint16_t>(); }
    float ReadFloat() { return Read<float>(); }
    Base::Vector2 ReadVector2();
    Base::Vector3 ReadVector3();
    std::array<std::int32_t, 2> ReadVector2Int() { return {ReadInt(), ReadInt()}; }
    std::array<std::int32_t, 3> ReadVector3Int() { return {ReadInt(), ReadInt(), ReadInt()}; }
    Base::Vector4 ReadVector4();
    Base::Quaternion ReadQuaternion();
    DataString ReadString();
    /// Return day, month and year, or hours, minutes and seconds.
    std::array<int, 3> ReadDate() { return {ReadByte(), ReadByte(), ReadInt()}; }
    std::array<int, 3> ReadTime() { return {ReadByte(), ReadByte(), ReadByte()}; }
    Base::DateTime ReadDateTime();
    DataReader ReadDataReader() { return DataReader(ReadBytes(ReadInt())); }
    template <std::derived_from<IDataObject> T>
    T ReadReadable() {
        T record;
        record.Read(*this);
        return record;
    }
    template <class T>
    std::vector<T> ReadArray(int count) {
        std::vector<T> values;
        for (int i = 0; i < count; ++i) values.push_back(ReadValue<T>());
        return values;
    }
    template <class T>
    DataList<T> ReadList() {
        const std::int32_t count = ReadInt();
        return count < 0 ? DataList<T>() : ReadArray<T>(count);
    }

    /// Returns the value that follows `offset` bytes later, without moving there.
    template <DataNumber T>
    T Overhear(std::size_t offset = 0) const {
        T value;
        const auto bytes = BytesAt(offset, sizeof value);
        std::copy(bytes.begin(), bytes.end(), reinterpret_cast<std::uint8_t*>(&value));
        return value;
    }
    bool OverhearBool(std::size_t offset = 0) const { return BytesAt(offset, 1)[0] != 0; }
    std::vector<std::uint8_t> OverhearBytes(std::size_t count, std::size_t offset = 0) const {
        const auto bytes = BytesAt(offset, count);
        return {bytes.begin(), bytes.end()};
    }
    DataString OverhearString(std::size_t offset = 0) const;

private:
    std::span<const std::uint8_t> BytesAt(std::size_t offset, std::size_t count) const;
    template <class T>
    T ReadValue() {
        if constexpr (DataNumber<T>)
            return Read<T>();
        else if constexpr (std::same_as<T, std::uint8_t>)
            return ReadByte();
        else if constexpr (std::same_as<T, DataString>)
            return ReadString();
        else
            return ReadReadable<T>();
    }

    std::vector<std::uint8_t> data;
    std::size_t readIndex = 0;
};

void LogVersionTooHigh();

/// Record whose format has changed over time. `Previous` is the class for the format before, or void for the first one.
/// The data begin with a byte that is ignored, and the version.
template <class Previous = void>
class VersionedData {
public:
    static constexpr std::int32_t Version = [] {
        if constexpr (std::is_void_v<Previous>)
            return 0;
        else
            return Previous::Version + 1;
    }();
    virtual ~VersionedData() = default;
    std::int32_t DataVersion() const { return Version; }
    /// Returns the written record. Empty if the derived class doesn't implement it.
    virtual std::vector<std::uint8_t> AsRawData() const { return {}; }

    /// The older record from which this one was read, or null.
    std::shared_ptr<Previous> PreviousVersionData;
    /// Returns this record or the older one from which it was read, as class V. Null if it never had that format.
    template <class V>
    const V* GetDataFromVersion() const {
        if (const auto* self = dynamic_cast<const V*>(this)) return self;
        if constexpr (!std::is_void_v<Previous>)
            if (PreviousVersionData) return PreviousVersionData->template GetDataFromVersion<V>();
        return nullptr;
    }

    void Read(DataReader& reader) {
        const auto version = reader.Overhear<std::int32_t>(1);
        if (version > Version) return LogVersionTooHigh();
        if (version == Version) {
            reader.ReadBool();
            reader.ReadInt();
            return ReadOwn(reader);
        }
        if constexpr (!std::is_void_v<Previous>) {
            PreviousVersionData = std::make_shared<Previous>();
            PreviousVersionData->Read(reader);
            LoadFromPreviousVersion();
        }
    }

protected:
    virtual void ReadOwn(DataReader& reader) = 0;
    virtual void LoadFromPreviousVersion() {}
};

} // namespace QuonMinigames::DataWorking
