#pragma once

#include <QString>

#include <functional>

class CommandBinder;
class QWidget;

// What the program does itself with the files of links.
struct LinkPlayers
{
    std::function<void(const QString &path)> openBoard, playSound;
};
// Opens what a link names that is no page of the board. Programs need a yes, addresses must be those of web pages, and
// what does not work is told.
void FollowFile(QWidget *owner, const QString &path, const LinkPlayers &players);
void FollowWebPage(QWidget *owner, const QString &address);

// Links and click sounds of the selected object.
void BindLinkCommands(const CommandBinder &binder, const std::function<void(const QString &board)> &showBoard);
