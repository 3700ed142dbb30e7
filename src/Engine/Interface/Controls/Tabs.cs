namespace Corvane.Engine.Interface;

/// <summary>Several buttons of which one is chosen, and the page that belongs to it.</summary>
public sealed class Tabs : Component
{
    public Tabs() => Changed = new ValueListeners<int>(this);

    public List<Button> Buttons { get; set; } = [];

    /// <summary>The pages in the order of their buttons; only the chosen one is seen.</summary>
    public List<SceneObject> Pages { get; set; } = [];

    public ValueListeners<int> Changed { get; }

    public int Chosen { get; private set; } = -1;

    public void Choose(int index)
    {
        if (index < 0 || index >= Buttons.Count)
        {
            return;
        }

        bool isNew = index != Chosen;
        Chosen = index;
        for (int i = 0; i < Buttons.Count; i++)
        {
            Buttons[i].IsChosen = Buttons[i].IsIdle = i == index;
            if (i < Pages.Count)
            {
                Pages[i].SetActive(i == index);
            }
        }

        if (isNew)
        {
            Changed.Tell(index);
        }
    }

    /// <summary>Goes to the next tab that can be chosen, around the ends.</summary>
    public void Step(int by)
    {
        for (int i = 1; i <= Buttons.Count; i++)
        {
            int index = (Chosen + i * by + Buttons.Count * Buttons.Count) % Buttons.Count;
            if (Buttons[index].IsUsable)
            {
                Buttons[index].Click();
                return;
            }
        }
    }

    protected internal override void OnWake()
    {
        for (int i = 0; i < Buttons.Count; i++)
        {
            int index = i;

            // Screens clear what hangs on a click, so the tab listens where sounds do.
            Buttons[i].Sounded.Add(() => Choose(index));
        }

        Choose(0);
    }
}
