/*
 * Chooses how ElectricGuitar plays its notes and treats their sum.
 */
namespace Corvane.ContentBuilder.Sound.Instruments;

internal enum GuitarSound
{
    Clean,
    Driven,
    Lead,
}
