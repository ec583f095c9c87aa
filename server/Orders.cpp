/*
 * Keeps purchases in two tables: "purchase" holds the order and its two flags, "delivery" holds
 * what it brought, as JSON. An order enters through add(), shows up in paid() once its paid flag
 * is set, and leaves that list through setDelivered(), after which delivered() can repeat the
 * prizes.
 */
#include "server/Orders.h"

#include "base/Fields.h"

Orders::Orders(Database& file)
    : mAdd(file.prepare("INSERT INTO purchase (number, uin, goods, paid, delivered) VALUES (?, ?, ?, ?, ?)")),
      mFind(file.prepare("SELECT goods, paid, delivered FROM purchase WHERE number = ? AND uin = ?")),
      mPaid(file.prepare("SELECT number, goods FROM purchase WHERE uin = ? AND paid AND NOT delivered")),
      mExists(file.prepare("SELECT 1 FROM purchase WHERE number = ?")),
      mDeliver(file.prepare("UPDATE purchase SET paid = 1, delivered = 1 WHERE number = ?")),
      mKeep(file.prepare("INSERT INTO delivery (number, prizes) VALUES (?, ?)")),
      mDelivered(file.prepare("SELECT prizes FROM delivery WHERE number = ?")) {}

void Orders::add(int64_t uin, const Order& order) {
    mAdd.bind(order.number, uin, order.goods, int(order.paid), int(order.delivered)).run();
}

std::optional<Orders::Order> Orders::find(int64_t uin, const std::string& number) {
    std::optional<Order> order;
    // The number is the primary key, so one row comes at most; the account in the condition hides
    // orders of others.
    mFind.bind(number, uin);
    while (mFind.next()) order = {number, mFind.text(0), mFind.integer(1) != 0, mFind.integer(2) != 0};
    return order;
}

std::vector<Orders::Order> Orders::paid(int64_t uin) {
    std::vector<Order> orders;
    mPaid.bind(uin);
    while (mPaid.next()) orders.push_back({mPaid.text(0), mPaid.text(1), true, false});
    return orders;
}

// Sets the paid flag as well, so an order can go straight to delivered. The prizes are inserted,
// not replaced: a second call for the same number fails on the primary key.
void Orders::setDelivered(const std::string& number, const Prizes& prizes) {
    mDeliver.bind(number).run();
    mKeep.bind(number, toJson(prizes)).run();
}

// A number without a receipt gives empty prizes, not an error.
Prizes Orders::delivered(const std::string& number) {
    Prizes prizes;
    mDelivered.bind(number);
    while (mDelivered.next()) prizes = read<Prizes>(Json::parse(mDelivered.text(0)));
    return prizes;
}
