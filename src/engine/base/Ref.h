// Object is what has a name and can be destroyed while others still know it. A Ref<T> reads as none from the moment
// its object was destroyed, so it is safe to keep in any callback.
#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>

namespace engine {

class TypeInfo;

namespace detail {
// Outlives its object for as long as anybody holds a Ref to it.
struct Life {
    std::atomic<int> holders{1};
    std::atomic<bool> alive{true};
    void Hold() { holders.fetch_add(1, std::memory_order_relaxed); }
    void Drop() {
        if (holders.fetch_sub(1, std::memory_order_acq_rel) == 1) delete this;
    }
};
}  // namespace detail

// What a Ref can name. A copy has a life of its own.
class Living {
public:
    Living() : life_(new detail::Life) {}
    Living(const Living&) : Living() {}
    Living& operator=(const Living&) { return *this; }
    bool Alive() const { return life_->alive.load(std::memory_order_relaxed); }

protected:
    ~Living() {
        EndLife();
        life_->Drop();
    }
    // From here on every Ref reads as none; the memory may stay for a while.
    void EndLife() { life_->alive.store(false, std::memory_order_relaxed); }

private:
    template <class T>
    friend class Ref;
    detail::Life* life_;
};

class Object : public Living {
public:
    Object();
    explicit Object(std::string name);
    virtual ~Object();
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    std::string name;

    // Never used again for another object.
    int64_t InstanceId() const { return id_; }
    // The class as registered: its name, base, markers and members. See Types.h.
    const TypeInfo& Type() const;
    std::string TypeName() const;      // "MeshBlock"
    std::string FullTypeName() const;  // "Kovrel.Fob.MeshBlock"

private:
    friend class Scene;
    int64_t id_;
};

template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) : object_(object), life_(object ? Life(object) : nullptr) {
        if (life_) life_->Hold();
    }
    // An interface of something that lives: Ref<IPopupView>(&view, view).
    Ref(T* object, const Living& living) : object_(object), life_(living.life_) { life_->Hold(); }
    Ref(const Ref& other) : object_(other.object_), life_(other.life_) {
        if (life_) life_->Hold();
    }
    Ref(Ref&& other) noexcept
        : object_(std::exchange(other.object_, nullptr)), life_(std::exchange(other.life_, nullptr)) {}
    template <class U>
    requires(!std::is_same_v<U, T> && std::is_convertible_v<U*, T*>) Ref(const Ref<U>& other)
        : Ref(static_cast<T*>(other.Get())) {}
    ~Ref() {
        if (life_) life_->Drop();
    }
    Ref& operator=(Ref other) noexcept {
        std::swap(object_, other.object_);
        std::swap(life_, other.life_);
        return *this;
    }

    T* Get() const { return life_ && life_->alive.load(std::memory_order_relaxed) ? object_ : nullptr; }
    T* lock() const { return Get(); }
    T* operator->() const { return &Checked(); }
    T& operator*() const { return Checked(); }
    explicit operator bool() const { return Get() != nullptr; }
    operator T*() const { return Get(); }

    friend bool operator==(const Ref& a, const Ref& b) { return a.Get() == b.Get(); }
    friend bool operator==(const Ref& a, const T* b) { return a.Get() == b; }
    friend bool operator==(const Ref& a, std::nullptr_t) { return a.Get() == nullptr; }

private:
    static detail::Life* Life(const Living* object) { return object->life_; }
    T& Checked() const;

    T* object_ = nullptr;
    detail::Life* life_ = nullptr;
};

// A use of a Ref that reads as none throws, so that it ends the call and not the game.
[[noreturn]] void ThrowNoObject(const char* type);

template <class T>
T& Ref<T>::Checked() const {
    T* object = Get();
    if (!object) ThrowNoObject(typeid(T).name());
    return *object;
}

// A weak hold on any object of ours: scene things by Ref, shared things by weak_ptr.
template <class T>
auto HoldWeakly(T* object) {
    if constexpr (std::is_base_of_v<Object, T> && !requires { object->weak_from_this(); }) {
        return Ref<T>(object);
    } else {
        static_assert(
            requires { object->weak_from_this(); }, "the object must be an engine::Object or shared");
        return std::weak_ptr<T>(std::static_pointer_cast<T>(object->weak_from_this().lock()));
    }
}

// A callback that does nothing once its owner is gone: WhileAlive(this, [this] { ... }).
template <class T, class F>
auto WhileAlive(T* owner, F call) {
    return [held = HoldWeakly(owner), call = std::move(call)](auto&&... args) mutable -> void
        requires std::is_invocable_v<F&, decltype(args)...>
    {
        if (auto alive = held.lock()) call(std::forward<decltype(args)>(args)...);
    };
}

// Textures, sprites, materials, meshes, shaders, clips and fonts: held by std::shared_ptr. Destroy(asset) frees what it
// holds at once; who still has it sees Alive() == false and treats it as none.
class Asset : public Object, public std::enable_shared_from_this<Asset> {
public:
    using Object::Object;

protected:
    friend void Destroy(const std::shared_ptr<Asset>&);
    virtual void Free() {}
};
void Destroy(const std::shared_ptr<Asset>& asset);

// The asset, or none when it was destroyed.
template <class T>
T* Live(const std::shared_ptr<T>& asset) {
    return asset && asset->Alive() ? asset.get() : nullptr;
}

}  // namespace engine

template <class T>
struct std::hash<engine::Ref<T>> {
    size_t operator()(const engine::Ref<T>& ref) const { return std::hash<const void*>()(ref.Get()); }
};
