#pragma once

#include "minigames/framework/data/DataWriter.h"

#include <type_traits>

namespace QuonMinigames {

/// Reads what a DataWriter has written. What goes beyond the end throws std::out_of_range.
class DataReader {
public:
    explicit DataReader(std::vector<std::uint8_t> data) : data(std::move(data)) {}
    /// Of the text that DataWriter::ConvertToHexString() gives; throws for any other.
    static DataReader FromHex(std::string_view text);

    const std::vector<std::uint8_t>& RawData() const { return data; }
    void ResetReadIndex() { readIndex = 0; }

    std::span<const std::uint8_t> ReadBytes(std::size_t count);

    /// `Read<float>()`, `Read<std::vector<std::string>>()`. Lists and texts that may be missing are optional ones; as
    /// others they come out empty.
    template <class T>
    T Read() {
        T value{};
        Read(value);
        return value;
    }
    /// The same, without going on. The offset is counted from here.
    template <class T>
    T Overhear(std::size_t offset = 0) {
        const std::size_t here = readIndex;
        readIndex += offset;
        struct Back {
            std::size_t &index, to;
            ~Back() { index = to; }
        } back{readIndex, here};
        return Read<T>();
    }
    DataReader ReadDataReader() { return DataReader(Read<std::vector<std::uint8_t>>()); }

private:
    void Read(bool& value) { value = Whole(1) == 1; }
    void Read(std::uint8_t& value) { value = static_cast<std::uint8_t>(Whole(1)); }
    void Read(std::int32_t& value) { value = static_cast<std::int32_t>(Whole(4)); }
    void Read(std::uint32_t& value) { value = Whole(4); }
    void Read(std::int16_t& value) { value = static_cast<std::int16_t>(Whole(2)); }
    void Read(std::uint16_t& value) { value = static_cast<std::uint16_t>(Whole(2)); }
    void Read(float& value);
    void Read(Base::Vector2& v) { ReadAll(v.x, v.y); }
    void Read(Base::Vector3& v) { ReadAll(v.x, v.y, v.z); }
    void Read(Base::Vector4& v) { ReadAll(v.x, v.y, v.z, v.w); }
    void Read(Base::Quaternion& q) { ReadAll(q.x, q.y, q.z, q.w); }
    void Read(Base::DateTime& time);
    void Read(std::string& text);
    void Read(IDataObject& object) { object.Read(*this); }
    template <class T>
    void Read(std::vector<T>& list) {
        const std::int32_t count = ReadCount();
        for (std::int32_t i = 0; i < count; ++i) Read(list.emplace_back());
    }
    template <class T>
    void Read(std::optional<T>& value) {
        if (Overhear<std::int32_t>() == -1)
            readIndex += 4;
        else
            Read(value.emplace());
    }

    template <class... T>
    void ReadAll(T&... values) {
        (Read(values), ...);
    }
    std::uint32_t Whole(std::size_t bytes);
    /// No more than there are bytes left; a missing list has none.
    std::int32_t ReadCount();

    std::vector<std::uint8_t> data;
    std::size_t readIndex = 0;
};

} // namespace QuonMinigames
