namespace Corvane.Engine.Interface;

/// <summary>Does something when it is clicked.</summary>
public class Button : Control, IPointerClick
{
    public Button()
    {
        Clicked = new Listeners(this);
        Sounded = new Listeners(this);
    }

    public Listeners Clicked { get; }

    /// <summary>Told of every click as well; screens that clear their listeners leave these alone, so sounds stay.</summary>
    public Listeners Sounded { get; }

    /// <summary>What nobody listens to is only read. Tabs are told where sounds are.</summary>
    public override bool IsIdle
    {
        get => base.IsIdle || (Clicked.Count == 0 && Rectangle.Plate is not { Look: Look.Tab });
        set => base.IsIdle = value;
    }

    /// <summary>Clicks it as the player would.</summary>
    public void Click()
    {
        if (IsUsable)
        {
            Sounded.Tell();
            Clicked.Tell();
        }
    }

    public virtual void OnPointerClick(PointerEvent pointer)
    {
        if (Object.GetAbove<Screen>() is { IsUnseen: true })
        {
            return;
        }

        if (IsUsable)
        {
            Click();
        }
        else
        {
            Interface?.Sound(InterfaceSound.Refused);
        }
    }
}
