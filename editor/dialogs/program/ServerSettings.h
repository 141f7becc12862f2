/*
 * Shows the details of the server chosen from a list and lets the user edit that list. The widget
 * works on its own copy, which the owner reads back through GetServers and GetChosen.
 */
#pragma once

#include "editor/document/ProgramSettings.h"

#include <QWidget>

class QComboBox;
class QLineEdit;

// The catalogue servers that the user knows, and the chosen one.
class ServerSettings : public QWidget
{
    Q_OBJECT
public:
    ServerSettings(const QList<CEBServerInfo> &servers, const QString &chosen, QWidget *parent = nullptr);
    const QList<CEBServerInfo> &GetServers() const { return m_servers; }
    CEBServerInfo GetChosen() const;

signals:
    void changed();

private:
    void Show();
    void Add();
    void Remove();
    void Edit();

    QList<CEBServerInfo> m_servers;
    QComboBox *m_names;
    QLineEdit *m_information, *m_image;
};
