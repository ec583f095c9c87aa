#pragma once
#include "base/Sqlite.h"
#include "tables/Prizes.h"

/// What players buy for money: orders, and the receipts of a store under the numbers that the store gave
/// them. Nothing is ever removed, so nothing is delivered twice. Whoever takes the money marks an order as
/// paid in the file.
class Orders {
public:
    explicit Orders(Database& file);

    struct Order {
        std::string number, goods;
        bool paid = false, delivered = false;
    };
    void add(int64_t uin, const Order& order);
    /// An order of this account only.
    std::optional<Order> find(int64_t uin, const std::string& number);
    /// Those that are paid and not delivered yet.
    std::vector<Order> paid(int64_t uin);
    /// Whether anybody has it.
    bool exists(const std::string& number) { return mExists.bind(number).number().has_value(); }
    void setDelivered(const std::string& number, const Prizes& prizes);
    /// What a delivered one has brought. The game may ask again, since a reply can get lost.
    Prizes delivered(const std::string& number);

private:
    Statement mAdd, mFind, mPaid, mExists, mDeliver, mKeep, mDelivered;
};
