#pragma once
#include "engine/Ref.h"

/// A doubly linked list whose nodes its users walk themselves:
///
///     for (auto* node = towers.first(); node; node = node->mNext.get()) node->mValue->attack();
///
/// Anything may be erased meanwhile, and the list cleared: an erased node keeps its neighbours, so the walk
/// goes on from it. A node that nobody holds by a Ref is good until the running step is over.
template <class T> class List {
public:
    struct Node : Object {
        explicit Node(T value) : mValue(std::move(value)) {}
        T mValue;
        Ref<Node> mNext;
        Weak<Node> mPrev;
    };

    List() = default;
    List(const List&) = delete;
    List& operator=(const List&) = delete;

    Node* first() const { return mFirst.get(); }
    Node* last() const { return mLast; }
    int size() const { return mSize; }

    /// Forgets all nodes; they themselves stay as they are.
    void clear() {
        mFirst = nullptr;
        mLast = nullptr;
        mSize = 0;
    }

    void pushFront(T value) { insertBefore(first(), std::move(value)); }
    void pushBack(T value) { insertAfter(last(), std::move(value)); }
    /// The value that was first; nothing if the list is empty.
    std::optional<T> popFront() { return pop(first()); }
    std::optional<T> popBack() { return pop(last()); }

    /// In an empty list there is no node to give.
    void insertBefore(Node* node, T value) {
        link(node ? node->mPrev.get() : nullptr, node, std::move(value));
    }
    void insertAfter(Node* node, T value) {
        link(node, node ? node->mNext.get() : nullptr, std::move(value));
    }

    void erase(Node* node) {
        if (!node) return;
        const Ref<Node> next = node->mNext;
        Node* previous = node->mPrev.get();
        (previous ? previous->mNext : mFirst) = next;
        if (next)
            next->mPrev = previous;
        else
            mLast = previous;
        --mSize;
    }
    /// Erases the first node that holds the value.
    void eraseByValue(const T& value) { erase(find(value)); }

    /// The node at this place, from 0 on, or null.
    Node* get(int place) const {
        Node* node = first();
        while (node && place-- > 0) node = node->mNext.get();
        return node;
    }
    /// The first node that holds the value, or null.
    Node* find(const T& value) const {
        Node* node = first();
        while (node && !(node->mValue == value)) node = node->mNext.get();
        return node;
    }

    /// Exchanges the values of neighbours for as long as `swapWhen` holds for two of them; it must not hold
    /// for equal ones. Nodes stay where they are. Without a rule the largest value comes first.
    template <class Rule = std::less<T>> void sort(Rule swapWhen = {}) {
        for (bool changed = true; changed;) {
            changed = false;
            for (Node* node = first(); node && node->mNext; node = node->mNext.get())
                if (swapWhen(node->mValue, node->mNext->mValue)) {
                    std::swap(node->mValue, node->mNext->mValue);
                    changed = true;
                }
        }
    }

private:
    std::optional<T> pop(Node* node) {
        if (!node) return {};
        erase(node);
        return node->mValue;
    }
    void link(Node* previous, Node* next, T value) {
        const Ref<Node> node = make<Node>(std::move(value));
        node->mPrev = previous;
        node->mNext = next;
        (previous ? previous->mNext : mFirst) = node;
        if (next)
            next->mPrev = node;
        else
            mLast = node.get();
        ++mSize;
    }

    Ref<Node> mFirst;
    Node* mLast = nullptr;
    int mSize = 0;
};
