#include "engine/Ref.h"

namespace {
/// Never destroyed: at the end of the program statics may still let go of objects.
std::vector<const Object*>& retired = *new std::vector<const Object*>;
}

Object::~Object() {
    --sLiving;
    if (!mLink) return;
    mLink->object = nullptr;
    if (--mLink->users == 0) delete mLink;
}

Object::Link* Object::link() const {
    if (!mLink) mLink = new Link{this, 1}; // the object itself is a user
    return mLink;
}

void Object::retire() const {
    if (std::exchange(mRetired, true)) return;
    retired.push_back(this);
}

void Object::destroyReleased() {
    // A dying object lets go of others, which land at the end of the list: long chains need no deep stack.
    for (size_t i = 0; i < retired.size(); ++i) {
        const Object* object = retired[i];
        object->mRetired = false;
        if (!object->held()) delete object;
    }
    retired.clear();
}
