#pragma once

#include "editor/drawobj/DrawObjList.h"

class CDrawView;

// What an object offers to the commands that align and distribute. An ordinary object is one item, itself.
class CArrangementMethod
{
public:
    explicit CArrangementMethod(CDrawObj &object) : m_object(object) {}
    virtual ~CArrangementMethod() = default;

    virtual int GetItemCount() const { return 1; }
    virtual Rect GetItemRect(int /*index*/) const { return m_object.GetPositionRef(); }
    virtual Rect GetSeenRect(int /*index*/) const { return m_object.GetDisplayRect(); } // also of what is turned
    virtual QPoint GetItemPoint(int index) const; // the anchor of a plan, else the middle
    virtual int GetLeadingItem() const { return 0; }
    virtual void MoveItem(int /*index*/, QPoint by, EditHost *view) { m_object.Offset(by.x(), by.y(), view); }
    virtual void ResizeItem(int /*index*/, QSize size, EditHost *view) { m_object.ResizeTo(size, view); }
    bool KeepsRatio() const { return m_object.IsScaled(); }
    bool CropTo(QSize shape);  // false for what is no photograph
    bool IsPhotograph() const; // that lies alone and straight on the page

protected:
    CDrawObj &m_object;
};

class CImageGroup;

// A group counts without the margin around its members.
class CArrangementMethodIG : public CArrangementMethod
{
public:
    explicit CArrangementMethodIG(CImageGroup &group);
    Rect GetItemRect(int index) const override;
    Rect GetSeenRect(int index) const override;
    void ResizeItem(int index, QSize size, EditHost *view) override;

private:
    int m_margin; // board units
};

class CImageGuideBox;

// Of a frame whose marks are selected on the plan, these are the items. The frame stays, its line follows.
class CArrangementMethodMarks : public CArrangementMethod
{
public:
    explicit CArrangementMethodMarks(CImageGuideBox &frame);
    int GetItemCount() const override { return int(m_marks.size()); }
    Rect GetItemRect(int index) const override;
    Rect GetSeenRect(int index) const override { return GetItemRect(index); }
    QPoint GetItemPoint(int index) const override { return GetItemRect(index).center(); }
    int GetLeadingItem() const override; // the one that was clicked last, else the last of all
    void MoveItem(int index, QPoint by, EditHost *view) override;
    void ResizeItem(int index, QSize size, EditHost *view) override;

private:
    CImageGuideBox &m_frame;
    QList<int> m_marks;
};

// The items of a selection. The last selected object leads: the others are arranged by its leading item.
class Arrangement
{
public:
    explicit Arrangement(CDrawView &view);

    enum class Edge { Left, CentreX, Right, Top, CentreY, Bottom };
    enum class Size { Width, Height, Both };
    int ItemCount() const { return int(m_items.size()); }
    void Align(Edge edge);
    void AlignPoints(Qt::Orientation line); // the anchor points onto one line
    void Distribute(Edge edge);             // equal steps between the named edges; the outer two stay
    void MakeSameSize(Size size);

private:
    struct Item
    {
        CArrangementMethod *method;
        int index;
        Rect rect, seen;
    };
    std::vector<std::vector<Item>> GetRows() const; // as they lay on the page
    void KeepSideBySide();
    void Move(const Item &item, QPoint by);
    void Move(const Item &item, Edge edge, int where);

    CDrawView &m_view;
    std::vector<std::unique_ptr<CArrangementMethod>> m_methods;
    std::vector<Item> m_items;
};
