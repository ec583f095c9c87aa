#pragma once
#include "engine/Late.h"
#include "tables/Messages.h"

/// Boxes over everything else that stay until one of their buttons is pressed. Their callbacks run before the
/// box closes, and may open the next one or change the scene. The forms "WithID" show the text of a message
/// key, which may also be a finished text.

/// A question with two answers.
void showMessageConfirmCancel(const std::string& text, Late<> confirmed = {}, Late<> cancelled = {});
inline void showMessageConfirmCancelWithID(const std::string& key, Late<> confirmed = {},
                                           Late<> cancelled = {}) {
    showMessageConfirmCancel(getMessage(key), std::move(confirmed), std::move(cancelled));
}

/// Something to take note of. It lies over the running scene, or over the parent that is given.
void showMessageConfirm(const std::string& text, Late<> onYes = {}, Node* parent = nullptr);
inline void showMessageConfirmWithID(const std::string& key, Late<> onYes = {}, Node* parent = nullptr) {
    showMessageConfirm(getMessage(key), std::move(onYes), parent);
}

/// Something that has failed and can be tried again.
void showMessageRetry(const std::string& text, Late<> onRetry = {}, Node* parent = nullptr);
inline void showMessageRetryWithID(const std::string& key, Late<> onRetry = {}, Node* parent = nullptr) {
    showMessageRetry(getMessage(key), std::move(onRetry), parent);
}

/// Up to four lines, the second of which is the main one. Any may be empty.
void showMessageWithMultiLine(const std::vector<std::string>& lines, Late<> onYes = {},
                              Node* parent = nullptr);

/// The text of a mail.
void showMailContent(const std::string& text);

/// Whether one of these boxes waits for an answer.
bool isMessageShown();
