#pragma once
#include "base/Std.h"

/// Base of what is shared by counted references. One thread only.
/// An object that nobody holds any more stays whole until the running step is over, so plain pointers to it
/// are good as long as no step passes; held again before that, it lives on.
class Object {
public:
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    void hold() const { ++mHolders; }
    void release() const {
        if (--mHolders == 0) retire();
    }
    bool held() const { return mHolders > 0; }
    int holders() const { return mHolders; }

    /// Destroys what nobody holds. The engine calls it at the end of every step.
    static void destroyReleased();
    /// How many objects there are, for finding what was never let go.
    static int living() { return sLiving; }

protected:
    Object() { ++sLiving; }
    virtual ~Object();

private:
    template <class T> friend class Weak;
    struct Link {
        const Object* object;
        int users;
    };
    void retire() const;
    Link* link() const;

    mutable int mHolders = 0;
    mutable bool mRetired = false;
    mutable Link* mLink = nullptr;
    static inline int sLiving = 0;
};

/// Holds an object.
template <class T> class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) : mObject(object) {
        if (mObject) mObject->hold();
    }
    Ref(const Ref& other) : Ref(other.mObject) {}
    Ref(Ref&& other) noexcept : mObject(std::exchange(other.mObject, nullptr)) {}
    template <class U>
    requires std::is_convertible_v<U*, T*> Ref(const Ref<U>& other) : Ref(other.get()) {}
    ~Ref() {
        if (mObject) mObject->release();
    }
    Ref& operator=(Ref other) noexcept {
        std::swap(mObject, other.mObject);
        return *this;
    }

    T* get() const { return mObject; }
    T* operator->() const { return mObject; }
    T& operator*() const { return *mObject; }
    explicit operator bool() const { return mObject; }
    friend bool operator==(const Ref& a, const T* b) { return a.mObject == b; }
    friend bool operator==(const Ref& a, const Ref& b) { return a.mObject == b.mObject; }

private:
    T* mObject = nullptr;
};

/// Makes an object: auto label = make<Label>("Hello", 24);
template <class T, class... Arguments> Ref<T> make(Arguments&&... arguments) {
    return Ref<T>(new T(std::forward<Arguments>(arguments)...));
}

/// Knows an object without holding it; for callbacks that may come late.
template <class T> class Weak {
public:
    Weak() = default;
    Weak(T* object) : mLink(object ? object->link() : nullptr) {
        if (mLink) ++mLink->users;
    }
    Weak(const Ref<T>& object) : Weak(object.get()) {}
    Weak(const Weak& other) : mLink(other.mLink) {
        if (mLink) ++mLink->users;
    }
    Weak(Weak&& other) noexcept : mLink(std::exchange(other.mLink, nullptr)) {}
    ~Weak() {
        if (mLink && --mLink->users == 0) delete mLink;
    }
    Weak& operator=(Weak other) noexcept {
        std::swap(mLink, other.mLink);
        return *this;
    }

    /// The object, or null once nobody holds it.
    T* get() const {
        return mLink && mLink->object && mLink->object->held()
                   ? const_cast<T*>(static_cast<const T*>(mLink->object))
                   : nullptr;
    }
    explicit operator bool() const { return get(); }
    T* operator->() const { return get(); }

private:
    Object::Link* mLink = nullptr;
};
