#pragma once

#include <QPointer>

class CDrawView;
class QTimer;

// For a list window beside the boards: from now on the board of this view starts the timer that fills it anew, and
// the one shown before tells the window nothing more.
void FollowBoard(QObject &window, QPointer<CDrawView> &shown, CDrawView *view, QTimer &refresh);
