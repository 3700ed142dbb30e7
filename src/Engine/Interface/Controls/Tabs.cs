namespace Corvane.Engine.Interface;

/// <summary>Several buttons of which one is chosen, and the page that belongs to it.</summary>
public sealed class Tabs : Component
{
    private readonly List<Button> _buttons = [];
    private readonly List<SceneObject?> _pages = [];

    public Tabs() => Changed = new ValueListeners<int>(this);

    public ValueListeners<int> Changed { get; }

    public int Chosen { get; private set; } = -1;

    /// <summary>Adds a tab; its page is seen only while it is chosen.</summary>
    public void Add(Button button, SceneObject? page = null)
    {
        int index = _buttons.Count;
        _buttons.Add(button);
        _pages.Add(page);
        page?.SetActive(Chosen == index);
        button.Clicked.Add(() => Choose(index));
    }

    public void Choose(int index)
    {
        if (index == Chosen || index < 0 || index >= _buttons.Count)
        {
            return;
        }

        Chosen = index;
        for (int i = 0; i < _buttons.Count; i++)
        {
            _buttons[i].IsChosen = i == index;
            _pages[i]?.SetActive(i == index);
        }

        Changed.Tell(index);
    }

    /// <summary>Goes to the next tab that can be chosen, around the ends.</summary>
    public void Step(int by)
    {
        for (int i = 1; i <= _buttons.Count; i++)
        {
            int index = (Chosen + i * by % _buttons.Count + _buttons.Count * 2) % _buttons.Count;
            if (_buttons[index].IsUsable)
            {
                _buttons[index].Click();
                return;
            }
        }
    }
}
