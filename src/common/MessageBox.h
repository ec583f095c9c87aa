#pragma once
#include "engine/Late.h"
#include "tables/Messages.h"

/// Boxes over everything else that stay until one of their buttons is pressed. Their callbacks run before the
/// box closes, and may open the next one or change the scene. Any text may also be the key of a message.

/// A question with two answers.
void showMessageConfirmCancel(const std::string& text, Late<> confirmed = {}, Late<> cancelled = {});

/// Something to take note of. It lies over the running scene, or over the parent that is given.
void showMessageConfirm(const std::string& text, Late<> onYes = {}, Node* parent = nullptr);

/// Something that has failed and can be tried again.
void showMessageRetry(const std::string& text, Late<> onRetry = {});

/// Up to four lines, the second of which is the main one. Any may be empty.
void showMessageWithMultiLine(const std::vector<std::string>& lines);

/// The text of a mail.
void showMailContent(const std::string& text);

/// Whether one of these boxes waits for an answer.
bool isMessageShown();
