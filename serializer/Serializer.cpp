#include "serializer/Serializer.h"

#include "serializer/BinaryBackend.h"
#include "serializer/HierarchicalSerializer.h"

#include <algorithm>
#include <cstddef>
#include <stdexcept>
#include <utility>

namespace OrderedSerializer {

namespace {

/// Stored in memory before an object, which it destroys.
struct Holder {
    IDataStruct* object = nullptr;
    ~Holder() {
        if (object) object->~IDataStruct();
    }
};

struct Room {
    std::size_t size;
    void* place = nullptr;
};

/// Allocator that reserves room for an object after its own allocation.
template <class T>
struct AllocatorWithRoom {
    using value_type = T;
    Room* room; // valid until the allocation

    explicit AllocatorWithRoom(Room& room) : room(&room) {}
    template <class Other>
    AllocatorWithRoom(const AllocatorWithRoom<Other>& other) : room(other.room) {}

    T* allocate(std::size_t count) {
        constexpr std::size_t alignment = __STDCPP_DEFAULT_NEW_ALIGNMENT__;
        const std::size_t own = (count * sizeof(T) + alignment - 1) / alignment * alignment;
        auto* const memory = static_cast<std::byte*>(::operator new(own + room->size));
        room->place = memory + own;
        return reinterpret_cast<T*>(memory);
    }
    void deallocate(T* memory, std::size_t) { ::operator delete(memory); }
    bool operator==(const AllocatorWithRoom&) const = default;
};

} // namespace

std::shared_ptr<IDataStruct> MakeObject(std::size_t size, IDataStruct* (*construct)(void* place)) {
    Room room{size};
    const auto holder = std::allocate_shared<Holder>(AllocatorWithRoom<Holder>(room));
    holder->object = construct(room.place);
    return {holder, holder->object};
}

int IOrderedSerializer::AddCount(int count) {
    auto stored = std::int32_t(count + 1);
    Add(stored);
    if (!isWriter && stored < 0)
        throw std::out_of_range("A collection of " + std::to_string(stored - std::int64_t(1)) + " elements");
    return stored - 1;
}

int IOrderedSerializer::AddCountOfSet() {
    std::int32_t stored = 0;
    Add(stored);
    const auto count = static_cast<std::int32_t>(static_cast<std::uint32_t>(stored) - 1); // the lowest wraps around
    return stored == 0 ? -1 : std::max(count, 0);
}

void IOrderedSerializer::ExpectElements(int due, std::size_t& left) const {
    const std::size_t before = std::exchange(left, Remaining());
    if (left == 0 || (left == before && std::size_t(due) > left))
        throw std::out_of_range("The data ends before a collection");
}

namespace {

/// Writes for CopyDeserializer within the same process: classes are written as pointers.
class CopySerializer final : public HierarchicalSerializer<BinaryWriter> {
    using HierarchicalSerializer::HierarchicalSerializer;
    void WriteClass(const ClassInfo* info) override { writer.Write(info); }
};

class CopyDeserializer final : public HierarchicalDeserializer<BinaryReader> {
    using HierarchicalDeserializer::HierarchicalDeserializer;
    std::optional<const ClassInfo*> ReadClass() override { return reader.Read<const ClassInfo*>(); }
};

/// Writer whose memory is reused by the next Tape of the same thread.
class Tape {
public:
    Tape() : writer(std::exchange(spare, {})) { writer.Clear(); }
    ~Tape() { spare = std::move(writer); }
    BinaryWriter writer;

private:
    static thread_local BinaryWriter spare;
};
thread_local BinaryWriter Tape::spare;

} // namespace

std::shared_ptr<IDataStruct> CopyObject(const IDataStruct& source) {
    Tape tape;
    CopySerializer(tape.writer).AddObject(source);
    BinaryReader reader(tape.writer.Bytes());
    static const DataClasses none;
    std::shared_ptr<IDataStruct> copy;
    // Errors that a reader of files would only report must make the copy fail.
    CopyDeserializer deserializer(reader, none, [](auto& error) { throw std::runtime_error(error.what()); });
    deserializer.AddClass(copy);
    return copy;
}

bool AreEqual(const IDataStruct& a, const IDataStruct& b) {
    if (&a.Class() != &b.Class()) return false;
    Tape tape;
    CopySerializer(tape.writer).AddObject(a);
    const auto size = tape.writer.Bytes().size();
    CopySerializer(tape.writer).AddObject(b);
    const auto both = tape.writer.Bytes();
    return std::ranges::equal(both.first(size), both.subspan(size));
}

std::uint64_t Hash(const IDataStruct& object) {
    Tape tape;
    HierarchicalSerializer(tape.writer).AddObject(object);
    const auto bytes = tape.writer.Bytes();

    // Eight bytes at a time; the factor is 2^64 divided by the golden ratio.
    std::uint64_t hash = bytes.size();
    for (std::size_t at = 0; at < bytes.size(); at += 8) {
        std::uint64_t part = 0;
        std::memcpy(&part, bytes.data() + at, std::min<std::size_t>(8, bytes.size() - at));
        hash = (hash ^ part) * 0x9E3779B97F4A7C15u;
        hash ^= hash >> 32;
    }
    return hash;
}

} // namespace OrderedSerializer
