using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.Talk;

/// <summary>One of the two places from which people speak to each other.</summary>
/// <param name="Picture">With which the names of the pictures begin that look the right way from here.</param>
internal sealed record SpeakerSlot(Label? NameText, SceneObject? NameBg, Image? Portrait, Group? PortraitGroup, float ShownY, float SlideDistance, string Picture)
{
    /// <summary>Whether somebody stands here in this talk.</summary>
    public bool IsOccupied { get; set; }

    public void Clear()
    {
        IsOccupied = false;
        NameBg?.SetActive(false);
        if (Portrait != null)
        {
            Portrait.KillTweens();
            Portrait.Color = Color.White;
            Portrait.Picture = null;
        }

        if (PortraitGroup != null)
        {
            PortraitGroup.KillTweens();
            PortraitGroup.Alpha = 0f;
        }
    }
}
